import type { DeviceUser } from '@/backRoom'
import { storage } from '@/platform'

/** 0 goes out of the back room to the front store, 1 comes back into it. */
export type MoveType = 0 | 1

export interface Person {
  /** 0 is nobody. */
  id: number
  name: string
}
export const nobody: Person = { id: 0, name: '' }

/** Who moved goods in one direction the last time, and what for. */
interface LastMove {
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
    currentEquipmentCode: { equipmentuserIdCode: number }
  }
}

const keyOf = (moveType: MoveType) => (moveType ? 'receiverinfo' : 'senderinfo')

/** Somebody else works on this device now: he shall not go on with the people of the one before. */
export function keepFor(userId: number) {
  if (storage.get('currentEquipmentCode')?.equipmentuserIdCode !== userId) storage.remove('senderinfo', 'receiverinfo', 'noticeUserinfo')
  storage.set('currentEquipmentCode', { equipmentuserIdCode: userId })
}

export interface MovePeople {
  sender: Person
  receiver: Person
  noticeUser: Person
  pickerStatus: number
}

/** The people and purpose to begin with: those of the last move, else the user on his own side of it. */
export function lastPeople(moveType: MoveType, user: Pick<DeviceUser, 'employeeId' | 'employeeName'>): MovePeople {
  const last = storage.get(keyOf(moveType))
  const notice = storage.get('noticeUserinfo')
  const self = { id: user.employeeId, name: user.employeeName }
  return {
    sender: last?.senderId ? { id: last.senderId, name: last.senderName } : moveType ? self : nobody,
    receiver: last?.receiverId ? { id: last.receiverId, name: last.receiverName } : moveType ? nobody : self,
    noticeUser: notice ? { id: notice.noticeUser, name: notice.noticeUserName } : nobody,
    pickerStatus: last?.pickerStatus ?? 1,
  }
}

export function rememberPeople(moveType: MoveType, { sender, receiver, noticeUser, pickerStatus }: MovePeople) {
  storage.set(keyOf(moveType), {
    senderName: sender.name, senderId: sender.id, receiverName: receiver.name, receiverId: receiver.id, pickerStatus,
  })
  storage.set('noticeUserinfo', { noticeUserName: noticeUser.name, noticeUser: noticeUser.id })
}
