/**
 * The value of `Sys0026` with which goods with codes are only scanned, piece by piece. That it is this one is assumed: else a coat counts by
 * its label, and nobody knows which one it was.
 */
export const onlyScanned = '1'

/*
 * RFID readers are assumed to begin by `startTagInventory` and `startInventory` (`rfid.ts`), as they end by `stop…`. With other names the
 * button says 暂停扫描, and nothing is read.
 */
