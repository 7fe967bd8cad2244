export { askWhetherCounted } from './askWhetherCounted'
export { default as AntiScanSwitch } from './AntiScanSwitch.vue'
export { default as BarcodeScanner } from './BarcodeScanner.vue'
export type { CameraCode } from './cameraPage'
export {
  isByCodes,
  isCutOff,
  loadCodeRules,
  mayBeUnique,
  readCode,
  readRules,
  uniqueModeIn,
  uniqueModeOf,
  type CodeRules,
} from './codeRules'
export { deviceId } from './deviceId'
export { isTyping, receive } from './receivers'
export { initNativeScan, startScanInputs } from './inputs'
export { hasRfid, openRfidReader, type RfidReader } from './rfid'
export { withTimeLimit, isShared, scanCode, scanPatience, useScanCode, type ScannedSku } from './scanCode'
export { default as ScanAnswer } from './ScanAnswer.vue'
export { answerFound, answerScan, useLastAnswer, type FeedbackType } from './scanFeedback'
export { defaultWarehouse, rfidConfig, rfidFlag, rfidResult } from './kept'
export { findUncountedCodes, forgetCodes, type StoredCounts } from './keptCodes'
export type { RefusedCode, RfidConfig, RfidRow, Scan, ScanSource } from './keys'
export { default as OpenCodes } from './OpenCodes.vue'
export { default as ScanDesk } from './ScanDesk.vue'
export { default as ScanFrame } from './ScanFrame.vue'
export { scansInShop, scanWarehouse, type ScanWarehouse } from './scanWarehouse'
export { playErrorSound, playSound, playSuccessSound, type Clip } from './sounds'
export { refusal, useCodes, type CodeAnswer } from './useCodes'
export { useColleaguesChanges } from './useColleaguesChanges'
export { useListTop } from './useListTop'
export { useScanner, type ScannerOptions } from './useScanner'
