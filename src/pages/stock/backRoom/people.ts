import type { DeviceUser } from '@/backRoom'
import { currentEquipmentCode, senderinfo, receiverinfo, noticeUserinfo } from './kept'

/** 0: from the back room to the front store. 1: from the front store to the back room. */
export type MoveType = 0 | 1

export interface Person {
  /** 0 is nobody. */
  id: number
  name: string
}
export const nobody: Person = { id: 0, name: '' }

const lastMove = (moveType: MoveType) => (moveType ? receiverinfo : senderinfo)

/** Forgets the people of the last move when another user or another warehouse takes over the device. */
export function keepPeopleFor({ userId, stockId }: Pick<DeviceUser, 'userId' | 'stockId'>) {
  const last = currentEquipmentCode.get()
  if (last?.equipmentuserIdCode !== userId || last.stockId !== stockId)
    for (const value of [senderinfo, receiverinfo, noticeUserinfo]) value.remove()
  currentEquipmentCode.set({ equipmentuserIdCode: userId, stockId })
}

export interface MovePeople {
  sender: Person
  receiver: Person
  noticeUser: Person
  pickerStatus: number
}

/**
 * The people and the purpose with which a move begins: those of the last move. If the user's own side is empty, the user
 * is filled in there, unless the user already stands on the other side. `noticeUser` is kept if none is remembered.
 */
export function lastPeople(
  moveType: MoveType,
  user: Pick<DeviceUser, 'employeeId' | 'employeeName'>,
  noticeUser = nobody,
): MovePeople {
  const previousMove = lastMove(moveType).get()
  const notice = noticeUserinfo.get()
  const people = {
    sender: previousMove?.senderId ? { id: previousMove.senderId, name: previousMove.senderName } : nobody,
    receiver: previousMove?.receiverId ? { id: previousMove.receiverId, name: previousMove.receiverName } : nobody,
    noticeUser: notice?.noticeUser ? { id: notice.noticeUser, name: notice.noticeUserName } : noticeUser,
    pickerStatus: previousMove?.pickerStatus ?? 1,
  }
  const [ownSide, otherSide] = moveType ? (['sender', 'receiver'] as const) : (['receiver', 'sender'] as const)
  if (!people[ownSide].id && people[otherSide].id !== user.employeeId)
    people[ownSide] = { id: user.employeeId, name: user.employeeName }
  return people
}

export function rememberPeople(moveType: MoveType, { sender, receiver, noticeUser, pickerStatus }: MovePeople) {
  lastMove(moveType).set({
    senderName: sender.name,
    senderId: sender.id,
    receiverName: receiver.name,
    receiverId: receiver.id,
    pickerStatus,
  })
  noticeUserinfo.set({ noticeUserName: noticeUser.name, noticeUser: noticeUser.id })
}
