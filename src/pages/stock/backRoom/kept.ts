import { stored } from '@/platform'
import type { MoveRow } from './rows'

/** The people of the last move in one direction, and its purpose. */
export interface LastMove {
  senderName: string
  senderId: number
  receiverName: string
  receiverId: number
  pickerStatus: number
}

/** The last move out of the back room, and the last one into it. */
export const senderinfo = stored<LastMove>('senderinfo', { in: 'local', until: 'removed' })
export const receiverinfo = stored<LastMove>('receiverinfo', { in: 'local', until: 'removed' })
export const noticeUserinfo = stored<{ noticeUserName: string; noticeUser: number }>('noticeUserinfo', {
  in: 'local',
  until: 'removed',
})
/** The user and the warehouse for whom the three values above are kept. */
export const currentEquipmentCode = stored<{ equipmentuserIdCode: number; stockId: number }>('currentEquipmentCode', {
  in: 'local',
  until: 'removed',
})
/** Goods that were picked by their item number. */
export const pickedGoods = stored<MoveRow>('changeData', { in: 'session', until: 'signOut' })
