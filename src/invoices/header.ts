import { add } from '@/common/posArithmetic'
import { kept } from '@/store'
import { settledBy, toBePaidAmount } from '@/pos/payment'
import { checkout, sale, till, type InvoiceWish } from '@/pos/sale'
import type { InvoicePlatform } from './calls'

export const purchaserTypes = { company: 1, person: 2 }
export const invoiceTypes = { ordinary: 1, special: 2 }

const purchaser = {
  purchaserName: '',
  purchaserTaxpayerNo: '',
  purchaserAddress: '',
  purchaserPhone: '',
  purchaserBank: '',
  purchaserAccount: '',
  purchaserMobile: '',
  purchaserEmail: '',
}

/** The recipient of the invoice, and its type. */
export const newInvoice = ({ objectPlatform, invoiceNature }: InvoicePlatform): InvoiceWish => ({
  ...purchaser,
  purchaserType: purchaserTypes.company,
  invoiceType: invoiceTypes.ordinary,
  specialInvoice: 0,
  objectPlatform,
  invoiceNature,
  purchaserMobile: sale.memberDetail?.mobile ?? '',
})

/** Ordinary and special invoices by the numbers of each platform. */
const kinds: Record<string, [ordinary: number, special: number]> = {
  1: [26, 28],
  terminal: [10, 8],
  digital: [82, 81],
  6: [2, 1],
  10: [113, 112],
}
export function invoiceKind({
  invoiceType,
  objectPlatform,
  invoiceNature,
}: Pick<InvoiceWish, 'invoiceType' | 'objectPlatform' | 'invoiceNature'>) {
  const natureKey = invoiceNature === 1 ? 'terminal' : 'digital'
  const kind = kinds[[4, 5].includes(objectPlatform) ? natureKey : objectPlatform]
  return kind ? kind[invoiceType === invoiceTypes.ordinary ? 0 : 1] : invoiceType
}

/** The request for the invoice of an order. The back end knows the order's lines. */
export function invoiceRequest(header: InvoiceWish, posCode: string) {
  const { ouId, shopId } = till()
  const { purchaserType, specialInvoice } = header
  const purchaserFields = Object.fromEntries(
    Object.keys(purchaser).map((field) => [field, header[field as keyof typeof purchaser].replace(/\s/g, '')]),
  )
  return {
    groupId: kept.USER_INFO.get()?.groupId,
    ouId,
    shopId,
    posCode,
    invoiceType: invoiceKind(header),
    purchaserType,
    specialInvoice,
    openDeviceTypeId: 0,
    ...purchaserFields,
    taxationMethod: 0,
    sbillTypeid: 0,
    mbCardCode: '',
  }
}

/** The invoiced part of the sale, including what is still to be paid. */
export const invoiceWorth = () =>
  checkout.payments.reduce(
    (sum, payment) => (payment.invoiceAmountEnabled === false ? sum : add(sum, settledBy(payment))),
    Math.max(0, toBePaidAmount()),
  )
