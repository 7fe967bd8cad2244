import { call, type Translate } from '@/api'
import { add, subtract, multiply } from '@/common/posArithmetic'
import { changeCart, nextSeq } from '../cart/cart'
import { askCloud, cloudRefusal } from '../delivery/cloudStock'
import { freeOf, splitCommodityBySku } from '../cart/totals'
import { goodsFromList, stockOf } from './goodsQuestions'
import { batchesOf, type Batch } from '../stock/batches'
import { newLine } from '../cart/newLine'
import { sharesOf } from '../cart/pieces'
import { commodityCalculation } from '../cart/price'
import { isLocked } from '../sale/checkout'
import { cart, salesWith, saleTypes, type CartLine } from '../sale/sale'
import { Inventory_GetClearOutInventory } from '../stock/stockQuestions'
import { sale } from '../sale/state'

/** A gift that may go with a line, and what was chosen of it. */
export interface GiftRow {
  skuId: number
  productId: number
  skuName: string
  barcode: string
  lotMgt?: boolean
  uniqueMgt?: boolean
  /** The most that may be given. */
  qty: number
  /** How many for each piece that is sold. */
  perUnit: number
  selectQty: number
  batchNoList: { qty: number; batchNo: string }[]
  sdPosOrderUniqueDto: { productUniqueCode: string }[]
  presentFromSeq: number
  /** 1 from other shops. */
  deliveryTypeId?: number
  isSoldout?: boolean
  invQtySoldout?: number
}

type GiftOfSku = Pick<GiftRow, 'skuId' | 'productId' | 'skuName' | 'barcode' | 'lotMgt' | 'uniqueMgt' | 'qty'>

const GetGiftRetails = (skuId: number, name = '', quiet = false) =>
  call.post<GiftOfSku[] | null>(
    'basicPort',
    'ProductGift/GetGiftRetails',
    { skuIds: [skuId], productCodes: [], productNames: name ? [name] : [] },
    { quiet },
  )

/** Gifts that were chosen for a line, and not earned by a promotion or a coupon. */
const isGiftOf = (line: CartLine, seq: number) =>
  line.saleTypeID === saleTypes.gift && line.presentFromSeq === seq && !line.activiteId && !line.giftCouponCode

export const giftsOf = (seq: number) => cart().filter((line) => isGiftOf(line, seq))

/**
 * Whether gifts may be chosen for a line. Returned goods, and the size taken in exchange, keep the gifts of the earlier sale.
 * Until the number of gifts is loaded, the goods' own record says whether there are any.
 */
export const hasGifts = ({ giftsPerUnit, isGifProduct, saleTypeID, agreedQty, sourceBillNo, takesOver }: CartLine) =>
  !!(giftsPerUnit ?? (isGifProduct && saleTypeID !== saleTypes.gift && agreedQty === undefined)) &&
  !sourceBillNo &&
  !takesOver

/** Whether a gift is returned with its goods. It needs no stock then. */
export const isGivenBack = (seq: number) => cart().some((line) => line.seq === seq && line.qty < 0)

/** Stores on a line how many gifts may be chosen for a piece, if its goods are marked as having any. */
export async function noteGifts({ skuId, isGifProduct }: CartLine) {
  if (!isGifProduct) return
  const gifts = (await GetGiftRetails(skuId, '', true)) ?? []
  const giftsPerUnit = gifts.reduce((sum, { qty }) => add(sum, qty), 0)
  const giftSkuIds = gifts.map((gift) => gift.skuId)
  const isNew = (line: CartLine) =>
    line.skuId === skuId && line.saleTypeID !== saleTypes.gift && line.giftsPerUnit !== giftsPerUnit
  if (cart().some(isNew))
    changeCart((lines) => lines.map((line) => (isNew(line) ? { ...line, giftsPerUnit, giftSkuIds } : line)))
}

/** The lines that the cashier was told about. */
const toldLineIds = new Set<string>()
/**
 * Goods that are charged although others in the cart may still have them as their gift: new cashiers scan everything. Returns
 * each line once.
 */
export function paidGift() {
  const { normal, delivery, gift } = saleTypes
  if (isLocked() || ![normal, delivery].includes(sale.currentSalesType)) return undefined
  const isBelow = (gifts: CartLine[], most: number) => gifts.reduce((sum, { qty }) => add(sum, qty), 0) < most
  const givesMore = ({ seq, qty, giftsPerUnit = 0 }: CartLine) => isBelow(giftsOf(seq), multiply(giftsPerUnit, qty))
  const giving = cart().filter((line) => hasGifts(line) && givesMore(line))
  /** Whether a line still gives this SKU. A chosen gift says how many of it go with a piece. */
  const givesThis = ({ seq, qty, giftSkuIds }: CartLine, skuId: number) => {
    const given = giftsOf(seq).filter((gift) => gift.skuId === skuId)
    return giftSkuIds?.includes(skuId) && (!given.length || isBelow(given, multiply(given[0].giftPerUnit ?? 0, qty)))
  }
  const paid = cart().find(
    ({ lineId, skuId, saleTypeID, packageId, payamount }) =>
      saleTypeID !== gift &&
      !packageId &&
      payamount > 0 &&
      !toldLineIds.has(lineId) &&
      giving.some((line) => line.lineId !== lineId && givesThis(line, skuId)),
  )
  if (paid) toldLineIds.add(paid.lineId)
  return paid
}

/** The gifts of a line as rows, with what the cart has of them. */
export async function giftRows(main: CartLine, name: string): Promise<GiftRow[]> {
  const gifts = (await GetGiftRetails(main.skuId, name)) ?? []
  const soldOut = await Inventory_GetClearOutInventory(gifts)
  return gifts.map((gift, at) => {
    const giftLines = giftsOf(main.seq).filter((line) => line.skuId === gift.skuId)
    return {
      ...gift,
      perUnit: gift.qty,
      qty: multiply(gift.qty, Math.abs(main.qty)),
      presentFromSeq: main.seq,
      selectQty: giftLines.reduce((sum, line) => add(sum, Math.abs(line.qty)), 0),
      batchNoList: giftLines
        .filter((line) => line.batchNo)
        .map((line) => ({ qty: Math.abs(line.qty), batchNo: line.batchNo })),
      sdPosOrderUniqueDto: giftLines.flatMap((line) => line.sdPosOrderUniqueDto),
      deliveryTypeId: giftLines[0]?.deliveryTypeId,
      isSoldout: soldOut[at]?.isSoldout,
      invQtySoldout: soldOut[at]?.invQty,
    }
  })
}

/** One piece more, of the first batch that still has one. */
export function onePieceMore(
  chosenBatches: GiftRow['batchNoList'],
  batches: Pick<Batch, 'batchNo' | 'availableQty'>[],
) {
  const free = (batchNo: string) => batches.find((batch) => batch.batchNo === batchNo)?.availableQty ?? 0
  const at = chosenBatches.findIndex(({ batchNo, qty }) => free(batchNo) > qty)
  if (at >= 0) return chosenBatches.map((entry, index) => (index === at ? { ...entry, qty: add(entry.qty, 1) } : entry))
  const unusedBatch = batches.find(
    ({ batchNo, availableQty }) => availableQty > 0 && !chosenBatches.some((entry) => entry.batchNo === batchNo),
  )
  return unusedBatch && [...chosenBatches, { batchNo: unusedBatch.batchNo, qty: 1 }]
}

/** One piece less, of the first batch that has any. */
export function onePieceLess(chosenBatches: GiftRow['batchNoList']) {
  const at = chosenBatches.findIndex(({ qty }) => qty > 0)
  return chosenBatches
    .map((entry, index) => (index === at ? { ...entry, qty: subtract(entry.qty, 1) } : entry))
    .filter(({ qty }) => qty > 0)
}

/** Pieces of a gift that the cart and the rows take. */
function takenOf(row: GiftRow, rows: GiftRow[]) {
  const cartQty = splitCommodityBySku(cart())
    .filter((line) => line.skuId === row.skuId && !isGiftOf(line, row.presentFromSeq))
    .reduce((sum, line) => add(sum, line.qty), 0)
  return rows.filter((other) => other.skuId === row.skuId).reduce((sum, other) => add(sum, other.selectQty), cartQty)
}

/** Adds a piece of a gift, if this shop has one beside those that are chosen; else returns why not. */
async function plusHere(row: GiftRow, rows: GiftRow[], t: Translate): Promise<GiftRow | string> {
  const grownRow = { ...row, selectQty: add(row.selectQty, 1) }
  const comesBack = isGivenBack(row.presentFromSeq)
  const inBatches = !!row.lotMgt && salesWith.batches.includes(sale.currentSalesType)
  if (!comesBack) {
    const goods = { ...row, productName: row.skuName, retailPrice: 0 }
    const { available, mayBeShort } = await stockOf(goods, {}, inBatches)
    if (available !== undefined && !mayBeShort && takenOf(row, rows) + 1 > available)
      return t('InsufficientStockAvailable', '可用库存数量不足')
  }
  if (inBatches) {
    const batches = (await batchesOf(row, !comesBack)) ?? []
    if (!batches.length) return t('PleaseSetAvailableBatches', '请设置可用批次')
    const giftLines = giftsOf(row.presentFromSeq)
    const batchNoList = onePieceMore(
      row.batchNoList,
      batches.map((batch) => ({ ...batch, availableQty: comesBack ? Infinity : freeOf(batch, giftLines) })),
    )
    return batchNoList ? { ...grownRow, batchNoList } : t('InsufficientBatchInventory', '批次可用库存不足')
  }
  return grownRow
}

/** Adds one more piece of a gift, or returns why not. Where other shops deliver what this one lacks, all of it comes from them. */
export async function plusSign(row: GiftRow, rows: GiftRow[], t: Translate): Promise<GiftRow | string> {
  if (row.selectQty >= row.qty) return t('notBeGreaterGiven', '不能大于可赠送数量')
  const [here, cloud] = await Promise.all([plusHere(row, rows, t), askCloud(row, t)])
  if (!cloud || (!cloud.isPickUp && typeof here !== 'string')) return here
  return (
    cloudRefusal(cloud, takenOf(row, rows) + 1, t) ?? {
      ...row,
      selectQty: add(row.selectQty, 1),
      batchNoList: [],
      deliveryTypeId: 1,
    }
  )
}

/** As many pieces as were chosen, by batch: codes may have been added or deleted since the batches were chosen. */
function batchesOfGift({ batchNoList, selectQty }: GiftRow) {
  let left = selectQty
  return [...batchNoList, { batchNo: '', qty: selectQty }].flatMap((batch) => {
    const qty = Math.min(batch.qty, left)
    left = subtract(left, qty)
    return qty > 0 ? [{ ...batch, qty }] : []
  })
}

/** Adds the chosen gifts after their line, with a line for each gift and batch. */
export async function confirmModifyGift(main: CartLine, rows: GiftRow[]) {
  const chosenRows = rows.filter((row) => row.selectQty > 0)
  const goods = await Promise.all(
    chosenRows.map(
      async (row) => (await goodsFromList(row))?.goods ?? { ...row, productName: row.skuName, retailPrice: 0 },
    ),
  )
  const sign = main.qty < 0 ? -1 : 1
  changeCart((lines) => {
    const keptLines = lines.filter((line) => !isGiftOf(line, main.seq))
    const gifts = chosenRows.flatMap((row, at) => {
      const linesBefore = lines.filter((line) => isGiftOf(line, main.seq) && line.skuId === row.skuId)
      const line: CartLine = {
        ...newLine(goods[at]),
        saleTypeID: saleTypes.gift,
        presentFromSeq: main.seq,
        giftPerUnit: row.perUnit,
        sdPosOrderUniqueDto: row.sdPosOrderUniqueDto,
        deliveryTypeId: row.deliveryTypeId ?? 2,
        placedQty: linesBefore.reduce((sum, { placedQty = 0 }) => add(sum, placedQty), 0),
        productProperty: linesBefore[0]?.productProperty ?? '',
      }
      const batches = batchesOfGift(row)
      const shares = sharesOf(
        line,
        batches.map(({ qty }) => qty),
      )
      return batches.map(({ qty, batchNo }, part): CartLine => ({ ...line, ...shares[part], qty: qty * sign, batchNo }))
    })
    const at = keptLines.findIndex((line) => line.seq === main.seq) + 1
    // If the rows come from a search, gifts that it didn't find stay as they are.
    const otherGifts = lines.filter((line) => isGiftOf(line, main.seq) && !rows.some((row) => row.skuId === line.skuId))
    const numbered = gifts.reduce<CartLine[]>(
      (all, gift) => [...all, { ...gift, seq: nextSeq([...lines, ...all]) }],
      [],
    )
    return [...keptLines.slice(0, at), ...otherGifts, ...commodityCalculation(numbered), ...keptLines.slice(at)]
  })
}
