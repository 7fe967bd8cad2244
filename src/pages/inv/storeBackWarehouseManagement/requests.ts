import { serviceUrl } from '@/api'
import { rearWarehouse, type DeviceUser } from '@/backRoom'
import { GET_DAY } from '@/common'
import type { SelectRequest } from '@/select'
import type { MovePeople, MoveType } from './people'
import { moveRecordDtlList, type MoveRow } from './rows'

/** The people of a move, as the select page is asked for them. */
export type Role = 'sender' | 'receiver' | 'noticeUser'

export const roleNames: Record<Role, string> = { sender: '送货人', receiver: '领货人', noticeUser: '通知人' }

export function personRequest(role: Role, { ouId, stockId, groupId }: DeviceUser): SelectRequest {
  const title = `选择${roleNames[role]}`
  if (role === 'noticeUser') {
    return {
      key: role,
      title,
      type: 'post',
      url: serviceUrl('inventoryPort', 'InvMoveRecordManagment/QueryMoveRecordEmployee'),
      leftProp: 'employeeName',
      queryKey: 'name',
      selectKey: 'userId',
      params: { groupId, name: '', stockId, typeId: rearWarehouse, sorting: '' },
    }
  }
  return {
    key: role,
    title,
    titleLangKey: '',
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

/** A new record. The service takes the fields of its list query with it. */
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
    billDate: new Date(),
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
