/**
 * The value of `Sys0026` with which goods with codes can only be counted by scanning each piece. It is assumed: if
 * another value means that, a coat counts by its label, and nobody knows which coat it was.
 */
export const onlyScanned = '1'

/*
 * RFID readers are assumed to start with `startTagInventory` and `startInventory` (`rfid.ts`), just as they end with
 * `stop…`. With other names the button says 暂停扫描, and nothing is read.
 */
