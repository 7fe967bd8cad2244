import type { Translate } from '@/api'
import { namesOnePiece } from './findGoods'
import { GetProductInfoByBarcodeSinge, stockOf } from './goodsQuestions'
import { cart, saleTypes } from '../sale/sale'
import { splitCommodityBySku } from '../cart/totals'
import { isGivenBack, type GiftRow } from './gifts'
import { lineOfCode, uniqueCode } from '../cart/uniqueCodes'

const isSameCode = (one: unknown, other: unknown) =>
  String(one ?? '').toLowerCase() === String(other ?? '').toLowerCase()

type Code = GiftRow['sdPosOrderUniqueDto'][number]

/** Finds the code of one more piece of a gift, or returns why not. */
export async function findGiftCode(gift: GiftRow, code: string, t: Translate): Promise<Code | string> {
  const giftCodes = gift.sdPosOrderUniqueDto
  if (giftCodes.length >= gift.qty) return t('notBeGreaterGiven', '不能大于可赠送数量')
  const goods = await GetProductInfoByBarcodeSinge(code)
  if (!goods) return t('Bar_code_code_does_not_exist', '条码{0}不存在', code)
  if (goods.skuId !== gift.skuId || !goods.uniqueMgt || !namesOnePiece(goods, code))
    return t('enterTheUniqueCode', '请录入当前赠品对应的唯一码')
  const holder = lineOfCode(code)
  // The code may already be on the gift's own line, which is being changed.
  const isOwnLine = holder?.saleTypeID === saleTypes.gift && holder.presentFromSeq === gift.presentFromSeq
  if ((holder && !isOwnLine) || giftCodes.some((sold) => isSameCode(sold.productUniqueCode, code)))
    return t('uniqueCodeHasBeenEntered', '此唯一码已录入，不能重复录入')
  if (isGivenBack(gift.presentFromSeq)) return uniqueCode(gift.skuId, code)
  const { available, mayBeShort } = await stockOf(goods)
  const takenQty = splitCommodityBySku(cart())
    .filter(
      (line) =>
        line.skuId === gift.skuId &&
        (line.saleTypeID !== saleTypes.gift || line.presentFromSeq !== gift.presentFromSeq),
    )
    .reduce((sum, line) => sum + line.qty, giftCodes.length)
  if (available !== undefined && !mayBeShort && takenQty + 1 > available)
    return t('InsufficientStockAvailable', '可用库存数量不足')
  return uniqueCode(gift.skuId, code)
}

export const withCodes = (gift: GiftRow, sdPosOrderUniqueDto: GiftRow['sdPosOrderUniqueDto']): GiftRow => ({
  ...gift,
  sdPosOrderUniqueDto,
  selectQty: sdPosOrderUniqueDto.length,
})
