import type { Text } from '@/api'
import { spreadCodes } from '@/batches'
import type { BatchQuantity, ScanRow, AddedGoods } from '@/bills/questions'
import { FLOAT_CALC, pick } from '@/common'
import { quantityOf, type CountedLine, type OrderHeader } from '../order'
import { differenceOf, goodsColumns } from './lines'
import type { LineChange } from './orderLines'

/** Goods that were counted elsewhere, before they are added to the local lines. */
export type Counted = Pick<AddedGoods, 'skuId' | 'qty'> &
  Partial<Omit<AddedGoods, 'invQty'>> & {
    invQty?: unknown
    specName?: string
    productUniqueCode?: string[]
  }

interface Place {
  header: Pick<OrderHeader, 'brandId' | 'categoryId'>
  locationCode: string
  groupId: number
}

type Key = Pick<CountedLine, 'skuId'> & { batchNo?: string }

/** The fields that tell a line from the others of its zone. */
export const lineKey = ({ skuId, batchNo = '' }: Key, locationCode = '') => ({ locationCode, skuId, batchNo })
const sameLine = (one: Key, other: Key) =>
  Number(one.skuId) === Number(other.skuId) && (one.batchNo ?? '') === (other.batchNo ?? '')

/** A quantity, and its difference from the booked one. */
export const withDifference = (firstQty: number | '', invQty: number | null) => ({
  firstQty,
  firstDiffQty: differenceOf(firstQty, invQty),
})

/** The scan page's rows have their quantity in the order's own field. */
export const countedRows = (rows: ScanRow[]): Counted[] =>
  rows.map((row) => ({ ...row, qty: Number(row.firstQty ?? row.qty) }) as Counted)

const specOf = ({ specName, spec1, spec2, spec3 }: Counted) =>
  specName ?? [spec1 ?? '', spec2, spec3].filter((spec, at) => !at || spec).join(',')

const newLine = (item: Counted, { locationCode, groupId }: Place) => {
  const invQty = quantityOf(item.invQty ?? '')
  return {
    id: 0,
    groupId,
    locationCode,
    firstLockingStatus: 0,
    firstLockingPersonnel: '',
    firstLockingTime: '',
    ...pick(item, goodsColumns),
    specName: specOf(item),
    batchNo: item.batchNo ?? '',
    productionDate: item.productionDate ?? '',
    expirationDate: item.expirationDate ?? '',
    // A line that was counted by hand is corrected by hand.
    uniqueMgt: !!item.uniqueMgt && !!item.productUniqueCode?.length,
    lotMgt: !!item.lotMgt,
    validityMgt: !!item.validityMgt,
    validDays: item.validDays ?? 0,
    productUniqueCode: [] as string[],
    invQty,
    ...withDifference(0, invQty),
  }
}

/** Why an order that is limited to a brand or a category doesn't take these goods. */
export function refusalOf(
  { brandId, categoryId }: Partial<Place['header']>,
  item: Pick<Counted, 'brandId' | 'categoryId'>,
): Text | undefined {
  if (brandId && Number(item.brandId) !== Number(brandId))
    return ['stocktakingOrderTips6', '新增的商品品牌不属于当前单据限定的品牌!']
  if (categoryId && Number(item.categoryId) !== Number(categoryId))
    return ['stocktakingOrderTips7', '新增的商品类目不属于当前单据限定的类目!']
}

/**
 * Adds goods to `existingLines`, all lines of these SKUs in the zone. Stops at goods outside the order's
 * brand or category; those before them are counted.
 */
export function addGoods(
  goods: Counted[],
  existingLines: CountedLine[],
  place: Place,
): { changes: LineChange[]; refusal?: Text } {
  const entriesByKey = new Map<string, { line: ReturnType<typeof newLine>; isNew: boolean }>()
  let refusal: Text | undefined
  for (const item of goods) {
    refusal = refusalOf(place.header, item)
    if (refusal) break
    const key = `${item.skuId}/${item.batchNo ?? ''}`
    const existingLine = existingLines.find((line) => sameLine(line, item))
    const entry = entriesByKey.get(key) ?? {
      line: (existingLine ?? newLine(item, place)) as ReturnType<typeof newLine>,
      isNew: !existingLine,
    }
    const codes = item.productUniqueCode ?? []
    const newCodes = codes.filter((code) => !entry.line.productUniqueCode.includes(code))
    // A piece with a unique code counts only once.
    const pieces = FLOAT_CALC.subtract(item.qty, codes.length - newCodes.length)
    const line = {
      ...entry.line,
      productUniqueCode: [...entry.line.productUniqueCode, ...newCodes],
      ...withDifference(FLOAT_CALC.add(entry.line.firstQty, pieces), entry.line.invQty),
    }
    entriesByKey.set(key, { ...entry, line })
  }
  const changes = [...entriesByKey.values()].map(({ line, isNew }): LineChange => {
    const { firstQty, firstDiffQty, productUniqueCode } = line
    if (isNew) return { add: line }
    const byHand = !productUniqueCode.length && { uniqueMgt: false }
    return {
      set: { firstQty, firstDiffQty, productUniqueCode, ...byHand },
      where: lineKey(line, place.locationCode),
    }
  })
  return { changes, refusal }
}

/** Replaces a line by the batches that were chosen for it. `skuLines`: all lines of its SKU. */
export function takeBatches(
  chosenBatches: BatchQuantity[],
  edited: CountedLine,
  skuLines: CountedLine[],
): LineChange[] {
  const isGone = !chosenBatches.some((batch) => sameLine(batch, edited))
  const codesOf = (key: Key) => skuLines.find((line) => sameLine(line, key))?.productUniqueCode ?? []
  const codes = spreadCodes([
    ...chosenBatches.map((batch) => ({ qty: batch.nowQty, codes: codesOf(batch) })),
    ...(isGone ? [{ qty: 0, codes: codesOf(edited) }] : []),
  ])
  const changes = chosenBatches.map((batch, at): LineChange => {
    const productUniqueCode = codes[at]
    const { batchNo, productionDate, expirationDate, nowQty } = batch
    const invQty = quantityOf(batch.qty ?? batch.invQty ?? '')
    const existingLine = skuLines.find((line) => sameLine(line, batch))
    if (existingLine)
      return {
        set: { ...withDifference(nowQty, existingLine.invQty ?? invQty), productUniqueCode },
        where: lineKey(existingLine),
      }
    return {
      add: {
        ...edited,
        id: 0,
        batchNo,
        productionDate,
        expirationDate,
        invQty,
        productUniqueCode,
        ...withDifference(nowQty, invQty),
        basProductPropertyRpcDtos: JSON.stringify(edited.basProductPropertyRpcDtos ?? []),
      },
    }
  })
  return isGone ? [...changes, { remove: lineKey(edited) }] : changes
}
