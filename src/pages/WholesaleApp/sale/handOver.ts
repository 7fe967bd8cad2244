import { storage } from '@/platform'

// What pages hand to each other belongs to this window.
storage.place('session', 'customerModifyData', 'customerModifyResult', 'selectSourceConfig', 'selectSourceResult')
