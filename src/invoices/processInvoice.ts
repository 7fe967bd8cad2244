import { reasonOf, type Translate } from '@/api'
import { mayBeDone } from '@/changes'
import { moneyText } from '@/common'
import { dialogs } from '@/platform'
import { staysOf } from '@/pos/cart'
import { currencies } from '@/pos/payment'
import { returnsGoods, soldOrder } from '@/pos/returns'
import { checkout, invoiceWish, keepSale, saleTypes, setInvoiceWish } from '@/pos/sale'
import { noteRedInvoice } from '@/pos/settlement'
import { platforms, withoutInvoice } from './assumed'
import {
  AppCreateReqInvoice,
  BatchSendAudit,
  GetbillOrderInfo,
  GetSourceBillNo,
  InvoiceShopData,
  type InvoiceRequest,
} from './calls'
import { invoiceRequest } from './header'

/**
 * Requests the invoice of the last order. The request is noted first, so that it can be checked after a restart. Returns what the
 * cashier must know.
 */
async function requestInvoice(t: Translate): Promise<string> {
  const wish = invoiceWish()
  if (!wish) return ''
  const { sent, wasForgotten } = checkout.order!
  const { billCode } = sent.sdPosOrderInputDto
  setInvoiceWish({ ...wish, isSent: true })
  keepSale()
  try {
    if (!wish.isSent) {
      // The invoice may have been requested before a restart.
      if (wasForgotten && (await GetbillOrderInfo(billCode))) return ''
      await AppCreateReqInvoice(invoiceRequest(wish, billCode))
      return ''
    }
  } catch (error) {
    if (!mayBeDone(error)) return t('invoiceRefused', '发票没有开出：{0}', reasonOf(error))
  }
  const found = await GetbillOrderInfo(billCode).catch(() => null)
  return found ? '' : t('invoiceUnanswered', '没有收到开票结果，请在订单详情中核对发票')
}

function mayTakeBack(
  { invoiceNo, invoiceReqNo, purchaserName, taxInclusiveAmount, billingStatusName }: InvoiceRequest,
  t: Translate,
) {
  const amount = taxInclusiveAmount && moneyText(taxInclusiveAmount, currencies()[0].symbol)
  const content = [
    `${t('TicketNo', '发票号码')} ${invoiceNo || invoiceReqNo || ''}`,
    purchaserName,
    amount,
    billingStatusName,
  ]
    .filter(Boolean)
    .join('，')
  return dialogs.confirm({
    title: t('redInvoiceSure', '原订单已申请发票，是否红冲？'),
    content,
    confirmText: t('redInvoiceNow', '红冲发票'),
    cancelText: t('redInvoiceLater', '暂不红冲'),
  })
}

/** The invoice of the order from which these goods come or, with `isFar`, of any order before that. */
async function soldInvoice(billCode: string, isFar = false): Promise<InvoiceRequest | undefined> {
  const source = await GetSourceBillNo(billCode)
  if (!source) return undefined
  const invoice = await GetbillOrderInfo(source)
  if (invoice && !withoutInvoice.includes(Number(invoice.billingStatus))) return invoice
  return isFar && source !== billCode ? soldInvoice(source, isFar) : undefined
}

/** Goods that took the place of another size are on the invoice of an order before. */
async function invoiceOfFirstSize() {
  const { billCode, detailList } = soldOrder()!
  return detailList.some(({ saleTypeID }) => saleTypeID === saleTypes.newSize) ? soldInvoice(billCode, true) : undefined
}

/** Cancels the invoice of a returned order with a red invoice. Returns what the cashier must know. */
async function handlecheckopenRedInvoice(t: Translate): Promise<string> {
  const order = checkout.order!
  const { billCode, saleTypeId, detailList } = order.sent.sdPosOrderInputDto
  const isSizeExchange = [saleTypeId, ...detailList.map((line) => line.saleTypeID)].some((type) => Number(type) === 19)
  if (isSizeExchange || !detailList.some(({ qty }) => qty < 0)) return ''
  const unansweredText = t('redInvoiceUnanswered', '没有收到红冲结果，请在原订单中核对发票')
  const keepsGoods =
    detailList.some(({ qty }) => qty > 0) ||
    soldOrder()?.detailList.some((line) => line.payamount > 0 && staysOf(line) > 0)
  const doneText = keepsGoods ? t('keptWithoutInvoice', '原发票已红冲。顾客留下的商品要开票，请联系财务') : ''
  if (order.redInvoice) return order.redInvoice === 'sent' ? unansweredText : doneText
  const unknownText = t('soldInvoiceUnknown', '没能查到原订单是否开过发票，请在原订单中核对')
  const shop = await InvoiceShopData()
  if (shop === undefined) return unknownText
  const platform = platforms[shop?.objectPlatform ?? 0]
  if (!platform) return ''
  try {
    // Nothing has been requested yet, so a failed query can simply be repeated.
    const invoice = await soldInvoice(billCode).catch(() => soldInvoice(billCode))
    const staysValid = ({ invoiceNo, invoiceReqNo }: InvoiceRequest) =>
      t('redInvoiceLeft', '原订单的发票 {0} 没有红冲，请联系财务', invoiceNo || invoiceReqNo || '')
    if (!invoice) {
      // The customer may keep other goods of that invoice, which aren't sold anew here: the office decides.
      const first = await invoiceOfFirstSize()
      return first ? staysValid(first) : ''
    }
    if (platform.asks && !(await mayTakeBack(invoice, t))) return staysValid(invoice)
    noteRedInvoice('sent')
    await BatchSendAudit(invoice)
    noteRedInvoice('done')
    return doneText
  } catch (error) {
    if (!checkout.order?.redInvoice) return unknownText
    return mayBeDone(error) ? unansweredText : t('redInvoiceRefused', '发票没有红冲：{0}', reasonOf(error))
  }
}

/** Requests the invoice of the last order, or cancels that of a returned one. Returns what the cashier must know. */
export const processInvoice = (t: Translate) => (returnsGoods() ? handlecheckopenRedInvoice(t) : requestInvoice(t))
