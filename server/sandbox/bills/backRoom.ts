import { billCode, next } from '../engine/bills'
import { goodsOf, stockName, total } from '../engine/views'
import type { World } from '../world'
import { employees, staffName } from '../world/employees'
import { goods } from '../world/goods'
import { locationsOf } from './storageLocations'

/** Goods that go between a shop's floor and its back room. The warehouse is the same, so the stock doesn't change. */
export interface MoveRecord {
  id: number
  billCode: string
  createdTime: string
  createrId: number
  ouId: number
  stockId: number
  /** 0 out to the shop floor, 1 back. */
  moveType: 0 | 1
  senderId: number
  receiverId: number
  noticeUser: number
  remark: string
  billStatus: number
  /** 0 nothing is prepared, 1 something, 2 everything. */
  stockUpStatus: number
  /** `status` says what for: 0 display, 1 trying on, 2 sale. */
  dtls: { id: number; skuId: number; qty: number; stockUpQty: number; status: number }[]
}

/** How a user uses a device: 0 on the shop floor, 1 in the back room. */
interface Device {
  equipmentCode: string
  userId: number
  groupId: number
  ouId: number
  stockId: number
  typeId: number
}

/** The area manager's handheld is registered in the back room of the first shop. */
export const devices = (world: World) =>
  world.keep('devices', (): Device[] => [
    { equipmentCode: 'demo', userId: 103, groupId: 1, ouId: 3, stockId: 21, typeId: 1 },
  ])

export function employeeOf(world: World, userId: number) {
  const account = world.accounts.find((other) => other.userId === userId)
  return { employeeId: account?.employeeId ?? 0, employeeName: account ? staffName(world, account) : '' }
}

export const moveRecords = (world: World) =>
  world.keep('moveRecords', () =>
    [1, 0].map((daysAgo): MoveRecord => {
      const time = new Date(Date.now() - daysAgo * 86_400_000 - 60_000)
      const line = (article: number, qty: number, status: number) => ({
        id: next(world, 'line', 70_001),
        skuId: goods(world).skus[article].skuId,
        qty,
        stockUpQty: daysAgo ? qty : 0,
        status,
      })
      return {
        id: next(world, 'moveRecord', 301),
        billCode: billCode(world, 'HC', time),
        createdTime: time.toISOString(),
        createrId: 102,
        ouId: 3,
        stockId: 21,
        moveType: 0,
        senderId: 1003,
        receiverId: 1002,
        noticeUser: 103,
        remark: '',
        billStatus: daysAgo,
        stockUpStatus: daysAgo * 2,
        dtls: [line(0, 2, 1), line(0, 1, 2), line(12, 1, 0)],
      }
    }),
  )

export function recordRow(world: World, record: MoveRecord) {
  const nameOf = (id: number) => employees(world).find((employee) => employee.id === id)?.employeeName ?? ''
  return {
    ...record,
    billDate: record.createdTime,
    stockName: stockName(world, record.stockId),
    ouName: world.group.ouName,
    senderName: nameOf(record.senderId),
    receiverName: nameOf(record.receiverId),
    noticeUserName: employeeOf(world, record.noticeUser).employeeName,
    qty: total(record.dtls, 'qty'),
    dtls: record.dtls.map((line) => ({
      ...goodsOf(world, line),
      ...line,
      skuSrorages: locationsOf(world, line.skuId, record.stockId),
    })),
  }
}
