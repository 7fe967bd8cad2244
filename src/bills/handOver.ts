import { storage } from '@/platform'

// What pages hand to each other belongs to this window.
storage.place(
  'session', 'specConfig', 'specResult', 'fastConfig', 'fastResult', 'selectBatch', 'selectBatchResult',
  'stockStorageSetting', 'stockStorageTipsResult', 'longConnectSetting', 'invModifyData',
  'invModifyResult',
)
