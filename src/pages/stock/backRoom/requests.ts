import { call, serviceUrl, rowsFrom, type Text, withLists } from '@/api'
import { inAnyState, notifiedUserFields, rearWarehouse, type DeviceUser } from '@/backRoom'
import { GET_DAY, serverTime } from '@/common'
import type { Found } from '@/changes'
import type { SelectRequest } from '@/select'
import type { MovePeople, MoveType } from './people'
import { moveRecordDtlList, type MoveRow } from './rows'

/** The people of a move, by the keys that the select page uses for them. */
export type Role = 'sender' | 'receiver' | 'noticeUser'

export const roleNames: Record<Role, Text> = {
  sender: ['senderOfMove', '送货人'],
  receiver: ['receiverOfMove', '领货人'],
  noticeUser: ['notifiedOfMove', '通知对象'],
}

export function personRequest(role: Role, { ouId, stockId, groupId }: DeviceUser): SelectRequest {
  const [titleLangKey, name] = roleNames[role]
  const title = `选择${name}`
  if (role === 'noticeUser') {
    return {
      key: role,
      title,
      titleLangKey,
      type: 'post',
      url: serviceUrl('inventoryPort', 'InvMoveRecordManagment/QueryMoveRecordEmployee'),
      ...notifiedUserFields,
      queryKey: 'name',
      params: { groupId, name: '', stockId, typeId: rearWarehouse, sorting: '' },
    }
  }
  return {
    key: role,
    title,
    titleLangKey,
    control: 'employee',
    queryKey: 'employeeName',
    params: {
      employeeName: '',
      ouId: [ouId],
      stockId,
      status: 1,
      employeeStatus: 1,
      shopId: [],
      deptId: [],
      typeId: [],
      typeName: [],
      employeeCode: '',
      mobile: '',
      sorting: '',
      deptName: '',
    },
  }
}

/** A record that was sent, and the ids of those that existed before. */
export interface SentMove {
  moveType: MoveType
  senderId: number
  receiverId: number
  bills: MoveRow[]
  known: number[]
}
interface Recorded {
  id: number
  billCode: string
  senderId: number
  receiverId: number
  dtls: { skuId: number; status: number; qty: number }[]
}

const path = (method: string) => `InvMoveRecordManagment/${method}`

/** The newest records of this warehouse. */
export async function newestRecords({ groupId, ouId, stockId }: DeviceUser, moveType: MoveType) {
  const records = rowsFrom<Pick<Recorded, 'id'>>(
    await call.post('inventoryPort', path('QueryMoveRecord'), {
      RouteName: 'otherOutOfStockApply',
      groupId,
      ouId,
      stockId,
      moveType,
      senderOrReceiverName: '',
      ...inAnyState,
      ascOrDesc: 0,
      billTimeStart: GET_DAY(-1, 'begin'),
      billTimeEnd: GET_DAY(0, 'end'),
      sorting: 0,
      skipCount: 0,
      maxResultCount: 30,
    }),
  )
  return records.map(({ id }) => id)
}

const contentsOf = (lines: Recorded['dtls']) =>
  lines
    .map(({ skuId, status, qty }) => `${skuId}/${status}:${qty}`)
    .sort()
    .join()

/** Finds the record that was made for a move, by its people and its lines. */
export async function findMove(device: DeviceUser, sentMove: SentMove): Promise<Found<{ billCode: string }>> {
  const newIds = (await newestRecords(device, sentMove.moveType)).filter((id) => !sentMove.known.includes(id))
  const sentContents = contentsOf(sentMove.bills.map(({ skuId, status, count }) => ({ skuId, status, qty: count })))
  for (const id of newIds) {
    const record = withLists(await call.get<Recorded>('inventoryPort', path('Get'), { id }), 'dtls')
    const isOwn = record.senderId === sentMove.senderId && record.receiverId === sentMove.receiverId
    if (isOwn && contentsOf(record.dtls) === sentContents) return { result: record }
  }
  return 'missing'
}

/** A new record. The service also expects the fields of its list query. */
export function newRecord(
  moveType: MoveType,
  { groupId, ouId, stockId }: DeviceUser,
  people: MovePeople,
  bills: MoveRow[],
) {
  const { sender, receiver, noticeUser } = people
  return {
    groupId,
    ouId,
    stockId,
    RouteName: 'otherOutOfStockApply',
    moveType,
    senderId: sender.id,
    receiverId: receiver.id,
    noticeUser: noticeUser.id,
    noticeUserName: noticeUser.name,
    qty: 0,
    stockUpStatus: 0,
    remark: '',
    billDate: serverTime(),
    equipmentCode: '',
    moveRecordDtlList: moveRecordDtlList(bills),
    senderOrReceiverName: '',
    billStatus: 0,
    ascOrDesc: 0,
    billTimeStart: GET_DAY(-1000, 'begin'),
    billTimeEnd: GET_DAY(0, 'end'),
    sorting: 0,
    skipCount: 0,
    maxResultCount: 9999999,
  }
}
