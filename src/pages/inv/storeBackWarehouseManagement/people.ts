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

const keyOf = (moveType: MoveType) => (moveType ? 'receiverinfo' : 'senderinfo')

/** Whoever works on this device now, or in another warehouse, shall not go on with the people of before. */
export function keepFor({ userId, stockId }: Pick<DeviceUser, 'userId' | 'stockId'>) {
  const last = storage.get('currentEquipmentCode')
  if (last?.equipmentuserIdCode !== userId || last.stockId !== stockId) storage.remove('senderinfo', 'receiverinfo', 'noticeUserinfo')
  storage.set('currentEquipmentCode', { equipmentuserIdCode: userId, stockId })
}

export interface MovePeople {
  sender: Person
  receiver: Person
  noticeUser: Person
  pickerStatus: number
}

/**
 * The people and purpose to begin with: those of the last move, else the user on his own side of it, if he doesn't
 * stand on the other. Without a known one `noticeUser` stays.
 */
export function lastPeople(moveType: MoveType, user: Pick<DeviceUser, 'employeeId' | 'employeeName'>, noticeUser = nobody): MovePeople {
  const last = storage.get(keyOf(moveType))
  const notice = storage.get('noticeUserinfo')
  const people = {
    sender: last?.senderId ? { id: last.senderId, name: last.senderName } : nobody,
    receiver: last?.receiverId ? { id: last.receiverId, name: last.receiverName } : nobody,
    noticeUser: notice?.noticeUser ? { id: notice.noticeUser, name: notice.noticeUserName } : noticeUser,
    pickerStatus: last?.pickerStatus ?? 1,
  }
  const [own, other] = moveType ? (['sender', 'receiver'] as const) : (['receiver', 'sender'] as const)
  if (!people[own].id && people[other].id !== user.employeeId) people[own] = { id: user.employeeId, name: user.employeeName }
  return people
}

export function rememberPeople(moveType: MoveType, { sender, receiver, noticeUser, pickerStatus }: MovePeople) {
  storage.set(keyOf(moveType), {
    senderName: sender.name, senderId: sender.id, receiverName: receiver.name, receiverId: receiver.id, pickerStatus,
  })
  storage.set('noticeUserinfo', { noticeUserName: noticeUser.name, noticeUser: noticeUser.id })
}
