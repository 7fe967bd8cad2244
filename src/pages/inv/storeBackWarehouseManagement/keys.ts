import type { MoveRow } from './rows'

/** Who moved goods in one direction the last time, and what for. */
export interface LastMove {
  senderName: string
  senderId: number
  receiverName: string
  receiverId: number
  pickerStatus: number
}

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The last move out of the back room, and the last one into it. */
    senderinfo: LastMove
    receiverinfo: LastMove
    noticeUserinfo: { noticeUserName: string; noticeUser: number }
    /** For whom the three above are kept. */
    currentEquipmentCode: { equipmentuserIdCode: number; stockId: number }
    /** Goods that were picked by their item number. */
    changeData: MoveRow
    /** The move that is being scanned. `unanswered`: it was sent, and nobody knows whether it was made. */
    openMove: { moveType: 0 | 1; bills: MoveRow[]; unanswered: boolean }
  }
}
