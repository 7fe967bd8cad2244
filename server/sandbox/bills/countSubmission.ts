import { next } from '../engine/bills'
import type { Bill, Line } from '../engine/kind'
import { codesOf } from '../engine/lines'
import { changed, mustBeOpenToChange } from '../engine/save'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { stockcount } from './stockcount'

/*
 * A count is submitted in pages, which share a sign. A page counts only once, however often it is sent, and whatever
 * other devices have submitted in the meantime. An overwriting submission replaces earlier lines, but never its own
 * earlier pages.
 */

const overwrite = 0

interface Submission {
  sign: number
  pages: number
  taken: number[]
}

const rowsOf = (input: Fields): Fields[] =>
  (input.isUpdateByZoning ? input.zoningCreateDtoList : input.dtlCreateDtoList) ?? []
const isAppending = (input: Fields) => Number(input.overwriteOrAppend) !== overwrite
/** Outside zones, the zone is ''. */
const zonesOf = (input: Fields) =>
  new Set<string>(input.isUpdateByZoning ? (input.isUpdateDeleteLocationCode ?? []) : [''])

export function takePage(world: World, bill: Bill, input: Fields) {
  const [sign, pages, page] = [input.requestSign, input.pages, input.currentPage].map(Number)
  if (!sign || !(page >= 1 && page <= pages)) refuse('提交的数据不完整')
  const submissions: Submission[] = bill.submissions ?? []
  const thisSubmission = submissions.find((submission) => submission.sign === sign)
  // A repeated page is accepted again, since the device may have missed the first answer.
  if (thisSubmission?.taken.includes(page)) return
  mustBeOpenToChange(bill, stockcount, '提交')
  // The goods were loaded again, which removed the earlier pages of this submission.
  if (!thisSubmission && page > 1) refuse('单据已重新加载商品，请重新提交')
  check(world, bill, input, sign)
  changed(bill, (copy) => {
    replaceLines(copy, input, sign)
    addLines(world, copy, input, sign)
    copy.submissions = [
      ...submissions.filter((submission) => submission !== thisSubmission),
      { sign, pages, taken: [...(thisSubmission?.taken ?? []), page] },
    ]
    // Appending to a first count corrects it, and doesn't make it a second count.
    copy.isRecounted ||= (copy.reviewLog ?? []).length > 0 && (!!copy.isBegunAnew || !isAppending(input))
    copy.modifiedTime = new Date().toISOString()
  })
}

/** Refuses the page before anything has changed. */
function check(world: World, bill: Bill, input: Fields, sign: number) {
  for (const { skuId, firstQty, barcode } of rowsOf(input)) {
    catalogue(world).sku(skuId)
    const isNumber = typeof firstQty === 'number' || (typeof firstQty === 'string' && firstQty !== '')
    if (!isNumber || !Number.isInteger(Number(firstQty)) || Number(firstQty) < 0)
      refuse(`条码: ${barcode ?? skuId} 数量异常，请先检查。`)
  }
  const zones = zonesOf(input)
  const isFrozen = (line: Line) =>
    line.sign !== sign && !!line.locationCode && zones.has(line.locationCode) && line.firstLockingStatus === 1
  const frozen = isAppending(input) && bill.lines.find(isFrozen)
  if (frozen) refuse(`分区 ${frozen.locationCode} 已冻结，请先解冻`)
}

function replaceLines(bill: Bill, input: Fields, sign: number) {
  if (isAppending(input)) return
  const zones = zonesOf(input)
  const skuIds = new Set(rowsOf(input).map((row) => Number(row.skuId)))
  // Zones are replaced completely, the rest SKU by SKU.
  const isReplaced = (line: Line) =>
    line.sign !== sign && zones.has(line.locationCode) && (!!input.isUpdateByZoning || skuIds.has(line.skuId))
  bill.lines = bill.lines.filter((line) => !isReplaced(line))
}

const keyOf = (row: Fields) => [row.locationCode ?? '', Number(row.skuId), row.batchNo ?? ''].join('/')

function addLines(world: World, bill: Bill, input: Fields, sign: number) {
  const lines = new Map(bill.lines.map((line) => [keyOf(line), line]))
  for (const row of rowsOf(input)) {
    const {
      locationCode = '',
      zoningName = '',
      firstLockingStatus = 0,
      firstLockingPersonnel = '',
      firstLockingTime = '',
      batchNo,
    } = row
    const line = lines.get(keyOf(row)) ?? {
      id: next(world, 'line', 70_001),
      skuId: Number(row.skuId),
      batchNo: batchNo ?? '',
      firstQty: 0,
      codes: [],
    }
    const lock = { firstLockingStatus, firstLockingPersonnel, firstLockingTime }
    lines.set(
      keyOf(row),
      Object.assign(line, { locationCode, zoningName, ...lock, firstQty: line.firstQty + Number(row.firstQty), sign }),
    )
  }
  bill.lines = [...lines.values()]
  addCodes(
    world,
    bill,
    (input.isUpdateByZoning ? input.zoningUniqueCreateList : input.uniqueCreateList) ?? [],
    isAppending(input),
  )
}

/**
 * Appended codes add pieces; otherwise the lines already include them. A piece counts once, even if two zones name its
 * code.
 */
function addCodes(world: World, bill: Bill, rows: Fields[], arePieces: boolean) {
  const knownCodes = new Set(
    bill.lines.flatMap((line) => codesOf(line, stockcount.lines).map((code) => code.productUniqueCode)),
  )
  for (const { skuId, productUniqueCode, locationCode = '' } of rows) {
    const line = bill.lines.find((other) => other.skuId === Number(skuId) && other.locationCode === locationCode)
    if (!line) continue
    if (knownCodes.has(productUniqueCode)) {
      if (!arePieces) line.firstQty--
      continue
    }
    knownCodes.add(productUniqueCode)
    codesOf(line, stockcount.lines).push({ id: next(world, 'code'), productUniqueCode })
    if (arePieces) line.firstQty++
  }
}
