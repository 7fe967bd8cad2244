import { call, rowsFrom } from '@/api'
import { isRefusal } from '@/changes'
import { isOpensystemSever } from '@/pos/counter'
import { till } from '@/pos/sale'

/** How a shop issues its invoices. */
export interface InvoicePlatform {
  objectPlatform: number
  /** 1: by a tax terminal; any other: fully digital. */
  invoiceNature?: number
  /** Amounts include the tax. */
  isTax?: boolean
  /** 2: a small business, which pays 1 % on everything. */
  addtaxTaxpayerType?: number
}

/** An invoice, or the request for one. */
export interface InvoiceRequest {
  id: number
  ouId: number
  billingStatus: number
  billingStatusName?: string
  /** 0 for an invoice, others for red invoices, which cancel one. */
  billingType: number
  billingTypeName?: string
  invoiceReqNo?: string
  invoiceNo?: string
  purchaserName?: string
  taxInclusiveAmount?: number
  errorReason?: string
}

/** A kind of tax, and its rate in per cent. */
export interface TaxKind {
  id: number
  taxkindCode?: string
  taxkindName?: string
  taxType?: number
  taxRate: number
}

const issues = (systems: { systemCode: string }[] = []) => systems.some(({ systemCode }) => systemCode === 'EI')
/** The retailer issues invoices with this system, as far as the till knows. */
export const issuesInvoices = () => issues(isOpensystemSever.now())

/** The shop's settings for invoices; null when it issues none, undefined while they can't be loaded. */
export async function InvoiceShopData(): Promise<InvoicePlatform | null | undefined> {
  const { ouId, shopId } = till()
  try {
    if (!issues(await isOpensystemSever.known())) return null
    const found = await call.get<{ platConfig?: InvoicePlatform } | null>(
      'elecinvoice',
      'InvoicePlatform/GetPlatShopConfig',
      { ouId, shopId, isWebApi: true },
      { quiet: true, timeout: 10_000 },
    )
    return found?.platConfig ?? null
  } catch (error) {
    return isRefusal(error) ? null : undefined
  }
}

/** The order whose goods are returned by this one. */
export const GetSourceBillNo = (billCode: string) =>
  call.get<string | null>('retailPort', 'SdPosOrder/GetSourceBillNo', { billCode }, { quiet: true })
export const GetbillOrderInfo = (billCode: string) =>
  call.get<InvoiceRequest | null>('elecinvoice', 'InvoiceReq/GetInvoicePosOrderCode', { billCode }, { quiet: true })

export const getAlltaxRateData = async () =>
  rowsFrom<TaxKind>(
    await call.get(
      'basicPort',
      'TaxkindManagement/GetAll',
      { TaxkindCode: '', TaxkindName: '', SearchKey: '', SkipCount: 0, MaxResultCount: 999 },
      { quiet: true },
    ),
  )

/** Cancels a request before its invoice is issued: `CancelReqInvoice` for a waiting one, `PiaoShuiBaoCancelInvoice` for one being issued. */
export const withdrawInvoice = (method: 'CancelReqInvoice' | 'PiaoShuiBaoCancelInvoice', reqId: number) =>
  call.post('elecinvoice', `InvoiceReq/${method}?reqId=${encodeURIComponent(reqId)}`)

export const AppCreateReqInvoice = (request: object) =>
  call.post('elecinvoice', 'InvoiceReq/AppCreateReqInvoice', request, { quiet: true, timeout: 20_000 })
/** Sends an issued invoice to the office, which cancels it. */
export const BatchSendAudit = ({ id, ouId }: InvoiceRequest) =>
  call.post(
    'elecinvoice',
    'InvoiceReq/BatchSendAudit',
    { reqIds: [{ id, ouId }], status: 8 },
    { quiet: true, timeout: 20_000 },
  )

/** All invoices of an order, including red ones. */
export const invoicesOf = async ({ billCode, ouID, shopID }: { billCode: string; ouID?: unknown; shopID: number }) => {
  const anything = {
    billingDateStart: '',
    billingDateEnd: '',
    createdTimeStart: '',
    createdTimeEnd: '',
    purchaserType: '',
    invoiceType: '',
    sellerEnterpriseName: '',
    purchaserName: '',
    purchaserMobile: '',
    purchaserEmail: '',
    invoiceCode: '',
    invoiceNo: '',
    errorReason: '',
  }
  const { items } = await call.post<{ items: InvoiceRequest[] | null }>('elecinvoice', 'InvoiceReq/GetAll', {
    SkipCount: 0,
    MaxResultCount: 999999,
    ouId: ouID,
    shopIds: [shopID],
    posBillCode: billCode,
    customerId: 0,
    billingType: null,
    openDeviceTypeId: null,
    RouteName: 'InvoiceReq',
    shopName: [],
    billingStatusLst: [],
    startTime: [],
    ...anything,
  })
  return items ?? []
}
export const UpdateInvoiceStatus = (id: number, invoiceCode: string) =>
  call.get('retailPort', 'SdPosOrder/UpdateInvoiceStatus', { id, invoiceCode })
