import { storage } from '@/platform'
export type { RfidConfig, RfidRow } from './keys'

storage.place('session', 'rfidConfig', 'rfidResult', 'rfidFlag')
