import { among, fitting, like, pageOf, type Rule } from '../engine/list'
import { owns, mustWorkFor } from '../engine/ownership'
import { mustHave } from '../engine/rights'
import { stock } from '../engine/stock'
import type { Moved } from '../engine/moves'
import { stockName } from '../engine/views'
import { refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods, type UniqueCode } from '../world/goods'
import { stocks } from '../world/stocks'
import { isOwnStock } from './requestedStocks'
import { kindName } from './kindNames'
import { pastMoves } from './pastMoves'

const pageKey = 'onlyCode'
const statusNames = ['', '待入仓', '在仓', '出仓', '调拨在途']

/** Codes are numbered in the order in which they were registered. */
const recordsOf = (world: World) => goods(world).uniqueCodes.map((code, index) => ({ code, id: index + 1 }))
const isMine = (request: Pick<Request, 'user' | 'world'>, { stockId }: Pick<UniqueCode, 'stockId'>) =>
  stocks(request.world).some((place) => place.id === stockId && isOwnStock(request, place))

/** The bills that moved a piece, the latest first. */
const movesOf = (world: World, code: string): Moved[] =>
  [...pastMoves(world), ...stock(world).journal]
    .filter(({ codes }) => codes.includes(code))
    .sort((one, other) => other.time - one.time)

export const codeRecords: Method = (request) => {
  const { input, world } = request
  const { sku } = catalogue(world)
  type Record = ReturnType<typeof recordsOf>[number]
  const ofSku =
    (field: 'barcode' | 'skuCode' | 'productCode'): Rule<Record> =>
    ({ code }, asked) =>
      like(field)(sku(code.skuId), asked)
  const ofCode =
    (field: 'stockId' | 'inventoryStatus'): Rule<Record> =>
    ({ code }, asked) =>
      among(field)(code, asked)
  const isNamed: Rule<Record> = ({ code }, asked) =>
    [asked].flat().some((one) => String(one).toLowerCase() === code.productUniqueCode.toLowerCase())
  // Devices that count offline load all codes, while the archive shows users only their own.
  const isDevice = input.routeName !== pageKey && owns(request, { isChains: true })
  const all = recordsOf(world).filter(({ code }) => isDevice || isMine(request, code))
  const found = fitting(all, input, {
    productUniqueCode: isNamed,
    productUniqueCodes: isNamed,
    ouIds: (_record, asked) => [asked].flat().map(Number).includes(world.group.ouId),
    stockIds: ofCode('stockId'),
    inventoryStatuss: ofCode('inventoryStatus'),
    inventoryStatus: ofCode('inventoryStatus'),
    barCode: ofSku('barcode'),
    skuCode: ofSku('skuCode'),
    productCode: ofSku('productCode'),
    sBillNo: ({ code }, asked) =>
      movesOf(world, code.productUniqueCode).some(({ by }) => by.billCode.includes(String(asked))),
  })
  return pageOf(found, input, ({ code, id }) => {
    const { barcode, skuCode, productCode, productName, specName } = sku(code.skuId)
    return {
      ...code,
      id,
      groupId: world.group.groupId,
      ouId: world.group.ouId,
      ouName: world.group.ouName,
      barCode: barcode,
      skuCode,
      productCode,
      productName,
      spec: specName,
      stockName: stockName(world, code.stockId),
      ...(input.routeName === pageKey && { sBillNo: movesOf(world, code.productUniqueCode)[0]?.by.billCode ?? '' }),
    }
  })
}

const logs = (world: World) =>
  world.keep('codeLogs', () => new Map<number, { modifiedBy: string; modifiedTime: string; remark: string }[]>())

/** Corrects records, each with an entry in its log. */
function change(
  request: Request,
  ids: number[],
  changes: (id: number) => Partial<UniqueCode>,
  remark: (code: UniqueCode) => string,
) {
  const { user, world } = request
  mustHave(user, pageKey, 'Update')
  const records = ids.map(
    (id) =>
      recordsOf(world).find((record) => record.id === id && isMine(request, record.code)) ?? refuse('唯一码不存在'),
  )
  for (const { id, code } of records) {
    Object.assign(code, changes(id))
    logs(world).set(id, [
      { modifiedBy: user.userName, modifiedTime: new Date().toISOString(), remark: remark(code) },
      ...(logs(world).get(id) ?? []),
    ])
  }
}
export const changeStatus: Method = (request) => {
  const rows = request.body as Fields[]
  change(
    request,
    rows.map(({ id }) => Number(id)),
    (id) => ({ inventoryStatus: Number(rows.find((row) => Number(row.id) === id)!.inventoryStatus) }),
    ({ inventoryStatus }) => `库存状态改为${statusNames[inventoryStatus]}`,
  )
}
export const changeStock: Method = (request) => {
  const { input, world } = request
  const place = stocks(world).find(({ id }) => id === Number(input.stockId)) ?? refuse('仓库不存在')
  mustWorkFor(request, place.id)
  change(
    request,
    (input.ids as unknown[]).map(Number),
    () => ({ stockId: place.id }),
    () => `仓库改为${place.stockName}`,
  )
}
export const codeLog: Method = (request) => {
  const record = recordsOf(request.world).find(({ id }) => id === Number(request.input.uniqueCodeId))
  return { items: (record && isMine(request, record.code) && logs(request.world).get(record.id)) || [] }
}

/** Users who have or had a piece in their warehouse see its whole history. */
export const codeTrack: Method = (request) => {
  const { input, world } = request
  const moves = movesOf(world, String(input.productUniqueCode))
  return pageOf(moves.some((move) => isMine(request, move)) ? moves : [], input, (move) => ({
    createTime: new Date(move.time).toISOString(),
    billType: kindName(move),
    billCode: move.by.billCode,
    ouName: world.group.ouName,
    stockName: stockName(world, move.stockId),
  }))
}
