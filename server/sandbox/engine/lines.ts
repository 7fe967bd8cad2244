import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods } from '../world/goods'
import { next } from './bills'
import type { Bill, Code, Line, LineRules } from './kind'
import { parameters } from './parameters'

/** A list of a request: absent, empty or with rows. */
export const rowsOf = (list: unknown): Fields[] => (Array.isArray(list) ? list : [])

/** The ids of a list that holds ids or records. */
export const idsOf = (list: unknown) => rowsOf(list).map((row) => Number(typeof row === 'object' ? row.id : row))

/** A quantity as somebody has written it. Goods that are measured have as many decimals as the chain allows. */
function quantity(value: unknown, decimals: number) {
  const qty = Number(value ?? 0)
  if (qty >= 0 && Number(qty.toFixed(decimals)) === qty) return qty
  return refuse(decimals ? `明细数量必须不小于0，最多${decimals}位小数` : '明细数量必须是不小于0的整数')
}

export const codesOf = (line: Line, { codes }: Pick<LineRules, 'codes'>): Code[] => (line[codes] ??= [])

/** Plain copies, since a bill must be cloneable and a request's lists are proxies. */
const plain = (value: unknown) => (value && typeof value === 'object' ? JSON.parse(JSON.stringify(value)) : value)

/** The fields that users may write, by their names in `fields`. Those that a request leaves out stay as they are. */
export const written = (input: Fields, fields: Fields) =>
  Object.fromEntries(
    Object.keys(fields)
      .filter((name) => input[name] !== undefined)
      .map((name) => [name, plain(input[name]) ?? fields[name]]),
  )

/** An amount must agree with its price: bills show it as they reckon it, so a wrong one would go unnoticed. */
function mustAddUp(world: World, { payPrice, payamount }: Fields, qty: unknown) {
  if (payPrice === undefined || payamount === undefined) return
  const lastDecimal = 10 ** -Number(parameters(world).Sys0006)
  if (Math.abs(Number(payPrice) * Number(qty) - Number(payamount)) >= lastDecimal)
    refuse(`明细金额 ${String(payamount)} 与单价 ${String(payPrice)}、数量 ${String(qty)} 不符`)
}

/** The unique codes that a row contains. Scans and adjusted lines use different fields for them. */
const broughtCodes = (row: Fields): string[] => [row.uniqueCodes, row.productUniqueCode].find(Array.isArray) ?? []

interface LineRequest {
  create?: unknown
  update?: unknown
  remove?: unknown
  addCodes?: unknown
  removeCodes?: unknown
}

/** Changes a bill's lines as a request says. Pass a copy of the bill, since a refusal leaves its lines half changed. */
export function changeLines(world: World, bill: Bill, rules: LineRules, request: LineRequest) {
  const { qty, batch, joins, isNeeded, isMeasured } = rules
  const { sku } = catalogue(world)
  const decimals = isMeasured ? Number(parameters(world).Sys0001) || 0 : 0
  const pieces = (value: unknown) => quantity(value, decimals)
  const newRows = rules.sendsAmountAsPrice ? [] : rowsOf(request.create)
  for (const row of [...newRows, ...rowsOf(request.update)]) mustAddUp(world, row, row[qty])
  // Requests name a code either by its id or by the code itself.
  const removedCodes = new Set(rowsOf(request.removeCodes).map((row) => row.productUniqueCode ?? Number(row.id ?? row)))
  for (const line of bill.lines)
    line[rules.codes] = codesOf(line, rules).filter(
      ({ id, productUniqueCode }) => !removedCodes.has(id) && !removedCodes.has(productUniqueCode),
    )

  for (const id of idsOf(request.remove)) {
    const line = bill.lines.find((other) => other.id === id)
    if (line && isNeeded?.(line)) Object.assign(line, { [qty]: 0, [batch]: '', [rules.codes]: [] })
    else bill.lines = bill.lines.filter((other) => other !== line)
  }

  for (const row of rowsOf(request.update)) {
    const line =
      bill.lines.find((other) => other.id === Number(row.id)) ?? refuse('明细已被其他用户删除，请重新打开单据')
    Object.assign(line, written(row, { ...rules.fields, [batch]: '' }), { [qty]: pieces(row[qty]) })
  }

  // Rows are created one by one, so that each sees what earlier rows have filled.
  function* rowsToCreate(): Generator<Fields> {
    for (const row of rowsOf(request.create)) yield* rules.parts?.(bill, row) ?? [row]
  }
  for (const row of rowsToCreate()) {
    const { skuId } = sku(row.skuId)
    const lineToJoin = joins && bill.lines.find((line) => line.skuId === skuId && joins(line, row))
    const line: Line = lineToJoin ?? {
      id: next(world, 'line', 70_001),
      skuId,
      batchNo: '',
      ...structuredClone(rules.fields),
      [qty]: 0,
      [batch]: '',
      [rules.codes]: [],
    }
    if (!lineToJoin) bill.lines.push(line)
    if (!lineToJoin) Object.assign(line, written(row, rules.fields))
    if (row[batch]) line[batch] = row[batch]
    line[qty] = Number(line[qty] ?? 0) + pieces(row[qty] ?? (joins ? 0 : 1))
  }

  const hasCode = (code: string) =>
    bill.lines.some((line) => codesOf(line, rules).some((held) => held.productUniqueCode === code))
  function takeCode(skuId: unknown, code: string) {
    const uniqueCode = goods(world).uniqueCodes.find((other) => other.productUniqueCode === code)
    if (uniqueCode?.skuId !== Number(skuId)) refuse(`唯一码 ${code} 不存在`)
    const fault = rules.codeFault?.(bill, code)
    if (fault) refuse(fault)
    const lines = bill.lines.filter((line) => line.skuId === uniqueCode.skuId)
    const line =
      lines.find((other) => codesOf(other, rules).length < other[qty]) ??
      lines[0] ??
      refuse(`唯一码 ${code} 没有对应的明细`)
    codesOf(line, rules).push({ id: next(world, 'code'), productUniqueCode: code })
  }
  for (const { skuId, productUniqueCode: code } of rowsOf(request.addCodes)) {
    if (hasCode(code)) refuse(`唯一码 ${code} 已在单据中`)
    takeCode(skuId, code)
  }
  // Adjusted lines contain their codes; those of a scan are in the list above as well.
  for (const row of [...rowsOf(request.create), ...rowsOf(request.update)]) {
    for (const code of broughtCodes(row)) if (!hasCode(code)) takeCode(row.skuId, code)
  }
}
