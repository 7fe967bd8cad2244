import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { codeRules, goods, type Sku } from '../world/goods'
import { parameters } from './parameters'

/** Whether each piece of these goods has its own code. The retailer can switch such codes off for all goods. */
export const hasCodes = (world: World, skuId: unknown) =>
  parameters(world).Sys0025 === '1' && catalogue(world).sku(skuId).uniqueMgt

/** The status of a piece that hasn't come in. */
const notYet = 1

/** A barcode, a SKU code, the code of one piece, or a barcode with a batch behind it. */
function whatIs(world: World, code: string): { sku: Sku; productUniqueCode?: string; batchNo?: string } {
  const { sku, withCode } = catalogue(world)
  const known = withCode(code)
  if (known) return { sku: known }
  const piece = goods(world).uniqueCodes.find((unique) => unique.productUniqueCode.toLowerCase() === code.toLowerCase())
  if (piece) return { sku: sku(piece.skuId), productUniqueCode: piece.productUniqueCode }
  // A supplier's new piece: its code is unknown, but begins with a known barcode.
  const bought =
    code.length >= Number(codeRules.Sys0027) ? withCode(code.slice(0, -Number(codeRules.Sys0028))) : undefined
  if (bought?.uniqueMgt) return { sku: bought, productUniqueCode: code }
  const batched =
    code.length >= Number(codeRules.Sys0036) ? withCode(code.slice(0, -Number(codeRules.Sys0035))) : undefined
  if (batched?.lotMgt) return { sku: batched, batchNo: code.slice(-Number(codeRules.Sys0035)) }
  return refuse(`条码或唯一码: ${code}不存在`)
}

/** What was scanned, as far as these organisations sell it and this warehouse has it. */
export function resolveCode(world: World, input: Fields) {
  const code = String(input.skuCode ?? '').trim()
  const { sku, productUniqueCode = '', batchNo = '' } = whatIs(world, code)
  const ous = [input.outOuId, input.inOuId].map(Number).filter(Boolean)
  if (ous.some((ouId) => !sku.ouIds.includes(ouId))) refuse(`条码或唯一码: ${code}不属于当前业务组织`)
  if (!sku.status && !input.ignoreStatus) refuse(`商品 ${sku.productCode} 已停用`)
  if (Number(input.supplierId) && sku.supplierId && sku.supplierId !== Number(input.supplierId))
    refuse(`商品 ${sku.productCode} 不属于当前供应商`)

  const allowed: number[] = input.inventoryStatus ?? []
  const stockId = Number(input.stockId)
  const known = goods(world).uniqueCodes.find((unique) => unique.productUniqueCode === productUniqueCode)
  const piece = known ?? (productUniqueCode ? { inventoryStatus: notYet, stockId: 0 } : undefined)
  // New codes are only allowed where new pieces come in.
  if (piece && !known && !allowed.includes(notYet)) refuse(`条码或唯一码: ${code}不存在`)
  if (piece) {
    if (allowed.length && !allowed.includes(piece.inventoryStatus))
      refuse(`唯一码 ${productUniqueCode} 不在库，不能录入`)
    if (stockId && piece.stockId !== stockId) refuse(`唯一码 ${productUniqueCode} 不在当前仓库`)
  }
  const batch = goods(world).batches.find((other) => other.skuId === sku.skuId && other.batchNo === batchNo)
  const { saved: _saved, ...shown } = sku
  return {
    ...shown,
    qty: 1,
    productUniqueCode,
    batchNo,
    productionDate: batch?.productionDate ?? '',
    expirationDate: batch?.expirationDate ?? '',
  }
}
