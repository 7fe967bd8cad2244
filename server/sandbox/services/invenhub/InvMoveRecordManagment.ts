import { devices, employeeOf, moveRecords, recordRow, type MoveRecord } from '../../bills/backRoom'
import { locationsOf } from '../../bills/storageLocations'
import { billCode, next } from '../../engine/bills'
import { among, fitting, from, newestFirst, pageOf, until } from '../../engine/list'
import { mustWorkFor, worksFor } from '../../engine/ownership'
import { goodsOf, stockName } from '../../engine/views'
import { stock } from '../../engine/stock'
import { countedIn } from '../../scanJobs/counted'
import { ofStock } from '../../inventory/requestedStocks'
import { only, paged, refuse, service, type Fields, type Request } from '../../service'
import { catalogue } from '../../world/catalogue'
import { stocks } from '../../world/stocks'

const ownRecords = (request: Request) =>
  moveRecords(request.world).filter(({ stockId }) => worksFor(request, [stockId]))
const recordOf = (request: Request) =>
  ownRecords(request).find((record) => record.id === Number(request.input.id)) ?? refuse('商品记录不存在')

export default service(['ShopTools'], {
  /** The user's device with its warehouse. It is registered with the first request. */
  InitOrQueryUser({ input, user, world }) {
    const registeredDevice = devices(world).find(
      (device) => device.equipmentCode === input.equipmentCode && device.userId === user.userId,
    )
    if (registeredDevice)
      return {
        ...registeredDevice,
        ...employeeOf(world, user.userId),
        stockName: stockName(world, registeredDevice.stockId),
      }
    const stockId = stocks(world).find(({ id }) => worksFor({ user, world }, [id]))?.id ?? 0
    const device = {
      equipmentCode: String(input.equipmentCode ?? ''),
      userId: user.userId,
      groupId: world.group.groupId,
      ouId: user.ouId,
      stockId,
      typeId: 0,
    }
    devices(world).push(device)
    return { ...device, ...employeeOf(world, user.userId), stockName: stockName(world, stockId) }
  },
  UpdateRecordUser({ input, user, world }) {
    if (!stockName(world, input.stockId)) refuse('请选择仓库')
    const device = devices(world).find(
      (other) => other.equipmentCode === input.equipmentCode && other.userId === user.userId,
    )
    const newFields = {
      typeId: Number(input.typeId),
      stockId: Number(input.stockId),
      ouId: Number(input.ouId) || user.ouId,
    }
    if (device) Object.assign(device, newFields)
    else
      devices(world).push({
        equipmentCode: String(input.equipmentCode ?? ''),
        userId: user.userId,
        groupId: world.group.groupId,
        ...newFields,
      })
  },
  /** The users who are registered for a warehouse's back room. */
  QueryMoveRecordEmployee({ input, world }) {
    const matchingDevices = devices(world).filter(
      (device) => device.stockId === Number(input.stockId) && device.typeId === Number(input.typeId),
    )
    const people = [...new Set(matchingDevices.map((device) => device.userId))].map((userId) => ({
      id: userId,
      userId,
      ...employeeOf(world, userId),
    }))
    return paged(
      people
        .map((person) => ({ ...person, name: person.employeeName, userName: person.employeeName }))
        .filter((person) => person.name.includes(input.name ?? '')),
      input,
    )
  },

  GetProductDetail: only(ofStock('ShopTools'), ({ input, world }) => {
    const { skus, withCode } = catalogue(world)
    const found = input.barCode
      ? [withCode(String(input.barCode))]
      : skus.filter((sku) => sku.productCode === input.productCode)
    return pageOf(
      found.flatMap((sku) => sku ?? []),
      input,
      (sku) => ({
        ...goodsOf(world, sku),
        actualQty: stock(world).qty(Number(input.stockId), sku.skuId),
        skuSpecValue_GrandTable: [
          { specId_SpecCode: 'Color', specValueName: sku.colorName },
          { specId_SpecCode: 'Size', specValueName: sku.sizeName },
        ],
        skuSrorages: locationsOf(world, sku.skuId, Number(input.stockId)),
      }),
    )
  }),

  Create({ input, user, world }) {
    mustWorkFor({ user, world }, input.stockId)
    const lines: Fields[] = input.moveRecordDtlList ?? []
    if (!lines.length) refuse('请先添加商品')
    countedIn(lines)
    if (Number(input.senderId) && Number(input.senderId) === Number(input.receiverId)) refuse('送货人与领货人不能相同')
    const record: MoveRecord = {
      id: next(world, 'moveRecord', 301),
      billCode: billCode(world, 'HC'),
      createdTime: new Date().toISOString(),
      createrId: user.userId,
      ouId: Number(input.ouId),
      stockId: Number(input.stockId),
      moveType: Number(input.moveType) === 1 ? 1 : 0,
      senderId: Number(input.senderId),
      receiverId: Number(input.receiverId),
      noticeUser: Number(input.noticeUser),
      remark: input.remark ?? '',
      billStatus: 0,
      stockUpStatus: 0,
      dtls: lines.map((line) => ({
        id: next(world, 'line', 70_001),
        skuId: catalogue(world).sku(line.skuId).skuId,
        qty: Number(line.qty),
        stockUpQty: 0,
        status: Number(line.status),
      })),
    }
    moveRecords(world).push(record)
    return { id: record.id, billCode: record.billCode }
  },
  Get: (request) => recordRow(request.world, recordOf(request)),
  /** Confirms the goods that the back room has prepared. */
  UpdateMoveRecord(request) {
    const record = recordOf(request)
    const prepared = new Map(
      (request.input.moveRecordDtlList as Fields[]).map((line) => [Number(line.id), Number(line.stockUpQty)]),
    )
    if (record.dtls.some((line) => (prepared.get(line.id) ?? 0) > line.qty)) refuse('备货数量大于需求数量')
    for (const line of record.dtls) line.stockUpQty = prepared.get(line.id) ?? line.stockUpQty
    const isDone = record.dtls.every((line) => line.stockUpQty === line.qty)
    Object.assign(record, { stockUpStatus: isDone ? 2 : 1, billStatus: isDone ? 1 : 0 })
  },
  QueryMoveRecord(request) {
    const { input, world } = request
    const recordsOfDirection = ownRecords(request).filter(
      (record) => input.moveType === undefined || record.moveType === Number(input.moveType),
    )
    const matchingRecords = fitting(recordsOfDirection, input, {
      stockId: among('stockId'),
      billStatus: among('billStatus'),
      stockUpStatus: among('stockUpStatus'),
      billTimeStart: from('createdTime'),
      billTimeEnd: until('createdTime'),
      senderOrReceiverName: (record, name) =>
        [recordRow(world, record).senderName, recordRow(world, record).receiverName].some((personName) =>
          personName.includes(String(name)),
        ),
    })
    return pageOf(newestFirst(matchingRecords), input, (record) => recordRow(world, record))
  },
})
