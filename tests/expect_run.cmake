# Runs COMMAND and fails unless it exits with STATUS, a pattern, and prints something that matches OUTPUT.
# It begins in an empty data folder of its own, DATA_DIR, or in a copy of the one named AFTER beside it. What it
# printed is left in DATA_DIR.log.
if(DATA_DIR)
    file(REMOVE_RECURSE ${DATA_DIR})
    file(MAKE_DIRECTORY ${DATA_DIR})
    if(AFTER)
        file(COPY ${DATA_DIR}/../${AFTER}/ DESTINATION ${DATA_DIR})
    endif()
    set(ENV{QORV_DATA_DIR} ${DATA_DIR})
endif()
# For whoever wants a scenario's pictures.
if(DEFINED ENV{SCENARIOS_IN_WINDOW})
    string(REPLACE "/playtest;" "/vantrel;" COMMAND "${COMMAND}")
endif()
# Both streams go into one pipe, which keeps their lines in order.
execute_process(COMMAND sh -c "exec \"$@\" 2>&1" sh ${COMMAND} WORKING_DIRECTORY "${DATA_DIR}"
                RESULT_VARIABLE status OUTPUT_VARIABLE printed ERROR_VARIABLE printed)
if(DATA_DIR)
    file(WRITE ${DATA_DIR}.log "${printed}")
endif()
if(NOT status MATCHES "^(${STATUS})$" OR NOT printed MATCHES "${OUTPUT}")
    message(FATAL_ERROR "expected status ${STATUS} and '${OUTPUT}', got status ${status} and:\n${printed}")
endif()
