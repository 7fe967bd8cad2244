import { call, type Translate } from '@/api'
import { divide } from '@/common/posArithmetic'
import { sale } from '../sale/state'
import { changeCart, collectionData } from '../cart/cart'
import { claim } from './claimStock'
import { findGoods, type FoundGoods, type NotForSale } from './findGoods'
import type { Listed } from './goodsQuestions'
import { newLine } from '../cart/newLine'
import { clearSale } from '../members/clearSale'
import { keepSale } from '../sale/keepSale'
import { groupTerms, type GroupTerms } from '../cart/groupTerms'
import { cart, saleTypes, type CartLine } from '../sale/sale'

/** Goods that a group has agreed on, and what they cost together. */
export interface AgreedGoods extends Listed {
  productName: string
  /** Such as hot or iced. */
  productProperty?: string | null
  qty: number
  discount: number
  payamount: number
}

/** How many goods are looked up in parallel. */
const atOnce = 8

async function findAll(goods: AgreedGoods[], t: Translate) {
  const answers: (FoundGoods | NotForSale)[] = []
  for (let at = 0; at < goods.length; at += atOnce)
    answers.push(...(await Promise.all(goods.slice(at, at + atOnce).map((wanted) => findGoods(wanted, t)))))
  return answers
}

/** The agreed price applies to each piece, even if the group takes fewer. */
function enter(
  found: FoundGoods | NotForSale,
  { productProperty, qty, discount, payamount }: AgreedGoods,
  t: Translate,
) {
  if ('refusal' in found) return found.refusal
  const claimed = claim(found, qty, t)
  if ('refusal' in claimed) return claimed.refusal
  const agreed = {
    productProperty: productProperty ?? '',
    discount,
    backupsDiscount: discount,
    typedPrice: divide(payamount, qty),
  }
  for (const share of claimed.shares)
    collectionData({ ...newLine(found.goods), ...share, ...agreed, agreedQty: share.qty })
  return undefined
}

/**
 * Starts a sale in the name of a group, in place of what is in the cart. Goods that were agreed on are added at once. Returns
 * those that can't be, each with the reason.
 */
export async function sellToGroup(terms: GroupTerms, goods: AgreedGoods[], t: Translate): Promise<string[]> {
  clearSale()
  sale.currentSalesType = saleTypes.group
  sale.currentSalesTypeName = t('groupPurchase', '团购')
  sale.groupPurchaseSalesData = { ...terms }
  try {
    const answers = await findAll(goods, t)
    const refusals = goods.flatMap((wanted, index) => {
      const why = enter(answers[index], wanted, t)
      return why ? [`${wanted.productName}：${why}`] : []
    })
    if (goods.length && !cart().length) clearSale()
    keepSale()
    return refusals
  } catch (error) {
    // Half of a group's order must not be sold by mistake.
    clearSale()
    throw error
  }
}

/**
 * The office may have withdrawn the application since, and agreed goods are added without the codes of their pieces: both are
 * checked before any payment.
 */
export async function groupFault(t: Translate) {
  const terms = groupTerms()
  if (!terms) return undefined
  const { status } = await call.get<{ status: number }>('retailPort', 'SdGrouponReq/Gets', { id: terms.id })
  if (Number(status) !== 4) return t('groupHasEnded', '团购申请已不再生效，请放弃团购')
  const missing = (line: CartLine) => (line.uniqueMgt ? line.qty - line.sdPosOrderUniqueDto.length : 0)
  const open = cart().find((line) => missing(line) > 0)
  return open && t('codesMissing', '{0} 还差 {1} 个唯一码', open.productName, missing(open))
}

/** Records the code of a scanned piece whose goods are in the cart already. No other goods can be added. */
export function noteAgreedPiece({ goods }: FoundGoods, t: Translate): { refusal: string } | { line: CartLine } {
  const code = goods.productUniqueCode
  const line = cart().find((other) => other.skuId === goods.skuId && other.sdPosOrderUniqueDto.length < other.qty)
  if (!code || !line) return { refusal: t('DetailsCannotBeUsed', '团购明细约束不能使用此功能') }
  const noted = { ...line, sdPosOrderUniqueDto: [...line.sdPosOrderUniqueDto, { productUniqueCode: code }] }
  changeCart((lines) => lines.map((other) => (other.lineId === line.lineId ? noted : other)))
  return { line: noted }
}
