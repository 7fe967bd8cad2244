import { next } from '../../engine/bills'
import type { Bill, Code, Line } from '../../engine/kind'
import { parameters } from '../../engine/parameters'
import { refuse, type Fields } from '../../service'
import type { World } from '../../world'
import { catalogue } from '../../world/catalogue'
import { goods } from '../../world/goods'
import { isCoded } from '../sides'
import { price, write } from './prices'
import { sourcesOf, type PurchaseKind } from './progress'

export function addLine(world: World, bill: Bill, { skuId, qty = 0, batchNo = '', sourceDtlId = 0 }: Fields) {
  const sku = catalogue(world).sku(skuId)
  const line: Line = { id: next(world, 'line', 70_001), skuId: sku.skuId, batchNo, qty, sourceDtlId, codes: [] }
  price(bill, line, sku)
  bill.lines.push(line)
  return line
}

/** Adds unique codes to a line. New codes are registered. */
function takeCodes(world: World, bill: Bill, line: Line, codes: string[]) {
  const registeredCodes = goods(world).uniqueCodes
  for (const productUniqueCode of codes) {
    if (bill.lines.some((other) => other.codes.some((code: Code) => code.productUniqueCode === productUniqueCode)))
      refuse(`唯一码 ${productUniqueCode} 已在单据中`)
    const piece = registeredCodes.find((other) => other.productUniqueCode === productUniqueCode)
    if (piece && piece.skuId !== line.skuId) refuse(`唯一码 ${productUniqueCode} 不存在`)
    if (!piece) registeredCodes.push({ skuId: line.skuId, productUniqueCode, stockId: 0, inventoryStatus: 1 })
    line.codes.push({ id: next(world, 'code'), productUniqueCode })
  }
}

const codesIn = (row: Fields): string[] => row.productUniqueCodes ?? row.productUniqueCode ?? []

/** Scanned pieces fill the lines of their SKU in order, up to what the source allows; the rest goes to the last line. */
function addScanned(world: World, kind: PurchaseKind, bill: Bill, row: Fields) {
  let remainingQty = Number(row.qty)
  const codes = [...codesIn(row)]
  const lines = bill.lines.filter(
    (line) => line.skuId === Number(row.skuId) && (!row.batchNo || !line.batchNo || line.batchNo === row.batchNo),
  )
  const sources = sourcesOf(world, kind, bill)
  // A source without a batch accepts any batch.
  const source = sources.find(({ skuId, batchNo }) => skuId === Number(row.skuId) && !batchNo)
  if (!lines.length && sources.length && !source) {
    // Names the piece, since the user has to find it among many scanned ones.
    const { barcode, productName } = catalogue(world).sku(row.skuId)
    refuse(
      `来源单没有 ${[productName, barcode, row.batchNo && `批次 ${row.batchNo}`].filter(Boolean).join(' ')}，不能录入`,
    )
  }
  if (!lines.length) lines.push(addLine(world, bill, { ...row, qty: 0, sourceDtlId: source?.id }))
  const openQtyBySource = new Map(sources.map(({ id, open }) => [id, open]))
  for (const [index, line] of lines.entries()) {
    const room =
      line.sourceDtlId && index < lines.length - 1
        ? Math.max((openQtyBySource.get(line.sourceDtlId) ?? 0) - line.qty, 0)
        : remainingQty
    const pieces = Math.min(room, remainingQty)
    if (!pieces) continue
    if (row.batchNo) line.batchNo = row.batchNo
    // If the request names no discount, the pieces cost nothing.
    write(bill, line, { qty: line.qty + pieces, ...(!Number(row.discount) && { discount: 0 }) })
    remainingQty -= pieces
    takeCodes(world, bill, line, codes.splice(0, pieces))
  }
  if (codes.length) takeCodes(world, bill, lines[0], codes)
}

/** Saves rows of the app: scanned pieces are added, typed quantities replace the old ones. */
export function takeRows(world: World, kind: PurchaseKind, bill: Bill, rows: Fields[], isScan: boolean) {
  for (const row of rows) {
    if (isScan) addScanned(world, kind, bill, row)
    else {
      const existingLine = bill.lines.find((line) => line.id === Number(row.id))
      if (Number(row.id) && !existingLine) refuse('明细已被其他用户删除，请重新打开单据')
      const sameSkuLine = bill.lines.find((line) => line.skuId === Number(row.skuId))
      if (!existingLine && !Number(row.qty)) continue
      // A new batch of a line comes from the same source as that line.
      const namedSourceId = Number(row.arrivalOrderDtlId || row.returnOrderDtlId)
      const line =
        existingLine ??
        addLine(world, bill, { skuId: row.skuId, sourceDtlId: namedSourceId || sameSkuLine?.sourceDtlId })
      if (row.batchNo !== undefined) line.batchNo = row.batchNo ?? ''
      write(bill, line, row)
    }
  }
  const maxQty = Number('9'.repeat(Number(parameters(world).Sys0011)))
  const over = bill.lines.find(({ qty }) => qty > maxQty)
  if (over) refuse(`条码 ${catalogue(world).sku(over.skuId).barcode} 最多 ${maxQty} 件`)
  const uncoded = bill.lines.find((line) => isCoded(world, kind, line) && line.qty !== line.codes.length)
  if (uncoded) refuse(`条码 ${catalogue(world).sku(uncoded.skuId).barcode} 启用了唯一码，请扫描每件的唯一码`)
}

/** Removes unique codes, and lowers the quantities of their lines. */
export function removeCodes(bill: Bill, ids: unknown) {
  const removedIds = new Set([ids].flat().map(Number))
  for (const line of bill.lines) {
    const remainingCodes = line.codes.filter((code: Code) => !removedIds.has(code.id))
    if (remainingCodes.length < line.codes.length)
      write(bill, line, { qty: line.qty - (line.codes.length - remainingCodes.length) })
    line.codes = remainingCodes
  }
}
