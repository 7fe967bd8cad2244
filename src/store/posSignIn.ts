import { kept, type TillLogin } from './kept'
import type { ParameterCode } from './parameters'

type Row = Record<string, unknown>
/** What a till reads of its shop's record beyond the sign-in. */
export interface ShopRecord {
  opAreaCode?: string
  shopAddress?: string
  phone?: string
  mobile?: string
  shopFullname?: string
  openingDate?: string
  shopWorkPropertyid?: unknown
  customerSupplierId?: unknown
  longitude?: unknown
  latitude?: unknown
  shopPropertys?: { propertyCode: string; propertyValueCode?: string }[] | null
  /** How the platform and the shop share a payment. */
  UnionPayAccountAllocationSettings?: boolean
  SubMerchantAccountSharing?: string
  StoreDistributionRatio?: string
}

/** How this user prints, and what the user's till does by itself, as the back end keeps it. */
export interface PrintConfig {
  id?: number
  groupId?: number
  /** Where and for whom this configuration is used. */
  ouId?: number
  shopId?: number
  counterId?: number
  counterName?: string
  terminalNo?: string
  /** The cashier. The till's settings have one of these two numbers, the office's settings the other. */
  employeeId?: number
  employeeTypeID?: number
  employeeTypeName?: string
  printerType: number | string
  printerTypeName?: string
  /** The printer's address in the network, or that of the PC with the print service. */
  posIp: string
  printerCode: string
  printerName: string
  ticketTemplateId: number | string
  ticketTemplateName: string
  ticketPrintingNumber: number | string
  /** The receipt is printed when a sale is settled. */
  printTicketEnabled: boolean
  /** Promotions are applied without being chosen. */
  isAutoAct?: boolean
  /** The till shows no pictures of goods. */
  isPosImageShow?: boolean
}

export interface Employee {
  id: number
  employeeCode: string
  employeeName: string
}

export interface Currency {
  id: number
  currencyCode: string
  currencyName: string
  symbol: string
  faceValues?: number[]
  fixExrateValue?: number
  /** "*": an amount times the rate gives the shop's money; else it is divided. */
  exrateModeValue?: string
}

/** A way to pay, as the shop has set it up. */
export interface PaymentMethod {
  id: number
  /** Cash, a wallet, points and so on: `paymentKinds` of `@/pos/sale`. */
  payTypeid: number
  paymentCode: string
  paymentName: string
  currencyId: number
  currencyName: string
  fixExrateValue?: number
  exrateModeValue?: string
  isJoinPayamountCalc?: boolean
  integralCalculateEnabled?: boolean
  performanceAmountEnabled?: boolean
  invoiceAmountEnabled?: boolean
  seq?: number
  remark?: string
  /** The kind of payment as a word, such as "Alipay". */
  payTypeCode?: string
  /** For shopping credit: whether a part of it may be used. */
  isShoppingPartUse?: boolean
}

/** The till's sign-in, its configuration and the shop's money. */
export const posSignIn = () => ({
  hasLogin: false,
  posLogin: (kept.posLogin.get() ?? null) as TillLogin | null,
  getInfo: null as PrintConfig | null,
  printConfig: null as PrintConfig | null,
  otherStoreInformation: null as ShopRecord | null,
  /** The salesperson. */
  salesman: null as Employee | null,
  organizationParameter: null as Partial<Record<ParameterCode, string | string[]>> | null,
  parameterPreservation: null as Row | null,
  POSforCRMParameter: { reuestUrl: '', MembershipSystem: '' as string | number },
  /** The shop's own currency, and all currencies that it accepts. */
  organizationFunctionalCurrency: { id: 0, currencyCode: '', currencyName: '', symbol: '￥' } as Currency,
  currentShopAllCurrency: [] as Currency[],
  /** The ways to pay here. */
  PaymentManagementData: [] as PaymentMethod[],
})
