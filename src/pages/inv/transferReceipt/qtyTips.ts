import { storage } from '@/platform'
export type { QtyTips } from './keys'

storage.place('session', 'transferReceiptQtyTips')
