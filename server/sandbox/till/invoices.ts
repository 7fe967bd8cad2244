import { next } from '../engine/bills'
import { total } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { orders, type Order } from './orders'
import { paymentMethods } from './tills'

/** The service that writes the shops' invoices. Platforms 5, 7 and 10 each cancel an invoice in their own way. */
export const invoicePlatform = (world: Pick<World, 'keep'>) =>
  world.keep('invoicePlatform', () => ({ objectPlatform: 10, invoiceNature: 2, isTax: false, addtaxTaxpayerType: 1 }))

const statusNames = { 2: '开票失败', 3: '开票中', 4: '已开票', 6: '已撤销', 8: '已红冲' }
type Status = keyof typeof statusNames

interface InvoiceRequest extends Fields {
  id: number
  ouId: number
  shopId: number
  posBillCode: string
  /** 0 an invoice, 1 a red one, which cancels an invoice. */
  billingType: 0 | 1
  billingStatus: Status
  invoiceNo: string
  taxInclusiveAmount: number
}
export const invoices = (world: Pick<World, 'keep'>) => world.keep('invoices', () => [] as InvoiceRequest[])

/** How a request ends depends on the last digit of the company's number. */
const outcomes: Record<string, { billingStatus: Status; errorReason: string }> = {
  2: { billingStatus: 2, errorReason: '购方税号不存在' },
  3: { billingStatus: 3, errorReason: '' },
}

function write(world: World, request: Fields): InvoiceRequest {
  const id = next(world, 'invoice', 700_001)
  const newInvoice = {
    errorReason: '',
    ...request,
    id,
    invoiceReqNo: `KP${id}`,
    invoiceNo: request.billingStatus === 4 ? `2612${id}` : '',
  } as unknown as InvoiceRequest
  invoices(world).push(newInvoice)
  return newInvoice
}

/** Coupons, points and gift cards can't be invoiced again, nor can cents that the shop has waived. */
const isInvoiced = ({ paymentId, invoiceAmountEnabled }: Fields) =>
  (paymentMethods.find(({ id }) => id === paymentId)?.invoiceAmountEnabled ?? invoiceAmountEnabled) !== false
const invoiceableAmount = ({ scPayList }: Order) => total(scPayList.filter(isInvoiced), 'amount')

/** The invoice of an order, unless it was withdrawn. */
export const invoiceOf = (world: Pick<World, 'keep'>, billCode: unknown) =>
  invoices(world).find((one) => one.posBillCode === billCode && !one.billingType && one.billingStatus !== 6)
export const invoiceView = (request: InvoiceRequest) => ({
  ...request,
  billingStatusName: statusNames[request.billingStatus],
  billingTypeName: request.billingType ? '红字发票' : '蓝字发票',
})

export function requestInvoice(
  world: World,
  {
    ouId,
    shopId,
    posCode,
    invoiceType,
    purchaserType,
    purchaserName,
    purchaserTaxpayerNo = '',
    purchaserMobile,
    purchaserEmail,
  }: Fields,
) {
  const order = orders(world).find(({ billCode }) => billCode === posCode) ?? refuse('订单不存在')
  if (invoiceOf(world, posCode)) refuse('该订单已申请开票')
  if (!purchaserName) refuse('购方名称不能为空')
  if (Number(purchaserType) === 1 && !purchaserTaxpayerNo) refuse('购方税号不能为空')
  if (!(invoiceableAmount(order) > 0)) refuse('可开票金额为 0')
  const outcome = outcomes[String(purchaserTaxpayerNo).slice(-1)] ?? { billingStatus: 4 }
  return write(world, {
    ouId,
    shopId,
    posBillCode: posCode,
    billingType: 0,
    invoiceType,
    purchaserType,
    purchaserName,
    purchaserTaxpayerNo,
    purchaserMobile,
    purchaserEmail,
    taxInclusiveAmount: invoiceableAmount(order),
    ...outcome,
  }).id
}

/** Withdraws a request before its invoice is issued. */
export function withdraw(world: World, reqId: unknown, from: Status[]) {
  const request = invoices(world).find(({ id }) => id === Number(reqId)) ?? refuse('开票申请不存在')
  if (!from.includes(request.billingStatus)) refuse(`${statusNames[request.billingStatus]}的申请不能撤销`)
  request.billingStatus = 6
}

/** The office agrees at once, and a red invoice cancels each issued one. */
export function sendToReview(world: World, { reqIds, status }: Fields) {
  if (Number(status) !== 8) refuse('状态不正确')
  for (const { id } of reqIds as Fields[]) {
    const request = invoices(world).find((one) => one.id === Number(id)) ?? refuse('开票申请不存在')
    if (request.billingStatus !== 4) refuse(`${statusNames[request.billingStatus]}的发票不能红冲`)
    write(world, { ...request, billingType: 1, taxInclusiveAmount: -request.taxInclusiveAmount })
    request.billingStatus = 8
  }
}
