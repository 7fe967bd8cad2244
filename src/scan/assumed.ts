/**
 * The value of `Sys0026` with which goods with codes are only scanned, piece by piece. It is assumed: if another value means
 * that, a coat counts by its label, and nobody knows which coat it was.
 */
export const onlyScanned = '1'

/*
 * RFID readers are assumed to begin by `startTagInventory` and `startInventory` (`rfid.ts`), as they end by `stop…`. With other names the
 * button says 暂停扫描, and nothing is read.
 */
