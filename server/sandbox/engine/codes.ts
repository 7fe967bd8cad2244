import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { codeRules, goods, type Sku, type UniqueCode } from '../world/goods'
import { stocks } from '../world/stocks'
import { areInBatches, hasStrictCodes } from './parameters'

/**
 * Whether a bill must name each piece of these goods by its unique code. A chain may have no unique codes, or may allow
 * these goods to be typed without them.
 */
export const needsCodes = (world: World, skuId: unknown) =>
  hasStrictCodes(world) && catalogue(world).sku(skuId).uniqueMgt

/** Whether these goods have batches. A chain may work without batches, however its goods are marked. */
export const hasBatches = (world: World, skuId: unknown) => areInBatches(world) && catalogue(world).sku(skuId).lotMgt

/** The status of a piece that hasn't been received yet. */
const notReceived = 1
/** The states of a piece that has been received once: in stock, gone, on its way. */
export const receivedStates = [2, 3, 4]

/** Says where a piece is, to explain why it can't be taken. */
function placeOf(world: World, { inventoryStatus, stockId }: Pick<UniqueCode, 'inventoryStatus' | 'stockId'>) {
  const place = stocks(world).find(({ id }) => id === stockId)?.stockName
  return ['', '还没有入库', `在库（${place}）`, '不在库', '在途'][inventoryStatus]
}

/** A barcode, a SKU code, the code of one piece, or a barcode followed by a batch. */
function identifyCode(world: World, code: string): { sku: Sku; productUniqueCode?: string; batchNo?: string } {
  const { sku, withCode } = catalogue(world)
  const coded = withCode(code)
  if (coded) return { sku: coded }
  const piece = goods(world).uniqueCodes.find((unique) => unique.productUniqueCode.toLowerCase() === code.toLowerCase())
  if (piece) return { sku: sku(piece.skuId), productUniqueCode: piece.productUniqueCode }
  // A supplier's new piece. Its code is unknown, but begins with a known barcode.
  const bought =
    code.length >= Number(codeRules.Sys0027) ? withCode(code.slice(0, -Number(codeRules.Sys0028))) : undefined
  if (bought?.uniqueMgt) return { sku: bought, productUniqueCode: code }
  const batched =
    code.length >= Number(codeRules.Sys0036) ? withCode(code.slice(0, -Number(codeRules.Sys0035))) : undefined
  if (batched && hasBatches(world, batched.skuId))
    return { sku: batched, batchNo: code.slice(-Number(codeRules.Sys0035)) }
  return refuse(`条码或唯一码: ${code}不存在`)
}

/** What was scanned, as far as these organisations sell it and this warehouse has it. */
export function resolveCode(world: World, input: Fields) {
  const code = String(input.skuCode ?? '').trim()
  const { sku, productUniqueCode = '', batchNo = '' } = identifyCode(world, code)
  const ous = [input.outOuId, input.inOuId].map(Number).filter(Boolean)
  if (ous.some((ouId) => !sku.ouIds.includes(ouId))) refuse(`条码或唯一码: ${code}不属于当前业务组织`)
  if (!sku.status && !input.ignoreStatus) refuse(`商品 ${sku.productCode} 已停用`)
  if (Number(input.supplierId) && sku.supplierId && sku.supplierId !== Number(input.supplierId))
    refuse(`商品 ${sku.productCode} 不属于当前供应商`)

  const allowedStatuses: number[] = input.inventoryStatus ?? []
  const stockId = Number(input.stockId)
  const knownPiece = goods(world).uniqueCodes.find((unique) => unique.productUniqueCode === productUniqueCode)
  const piece = knownPiece ?? (productUniqueCode ? { inventoryStatus: notReceived, stockId: 0 } : undefined)
  const isAllowed = !piece || !allowedStatuses.length || allowedStatuses.includes(piece.inventoryStatus)
  if (!knownPiece && !isAllowed) refuse(`条码或唯一码: ${code}不存在`)
  if (piece) {
    if (!isAllowed) refuse(`唯一码 ${productUniqueCode} ${placeOf(world, piece)}，不能录入`)
    if (stockId && piece.stockId !== stockId) refuse(`唯一码 ${productUniqueCode} 不在当前仓库`)
  }
  const batch = goods(world).batches.find((other) => other.skuId === sku.skuId && other.batchNo === batchNo)
  const { saved: _saved, ...skuFields } = sku
  return {
    ...skuFields,
    qty: 1,
    productUniqueCode,
    batchNo,
    productionDate: batch?.productionDate ?? '',
    expirationDate: batch?.expirationDate ?? '',
  }
}
