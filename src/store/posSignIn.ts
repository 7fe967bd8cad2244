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
  /** Where and for whom it is used. */
  ouId?: number
  shopId?: number
  counterId?: number
  counterName?: string
  terminalNo?: string
  /** The cashier: the till's settings have one of these numbers, those in the office the other. */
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

/** The till's sign-in, its configuration and the shop's money. */
export const posSignIn = () => ({
  hasLogin: false,
  posLogin: (kept.posLogin.get() ?? null) as TillLogin | null,
  getInfo: null as PrintConfig | null,
  printConfig: null as PrintConfig | null,
  otherStoreInformation: null as ShopRecord | null,
  /** Who sells. */
  salesman: null as object | null,
  organizationParameter: null as Partial<Record<ParameterCode, string | string[]>> | null,
  parameterPreservation: null as Row | null,
  POSforCRMParameter: { reuestUrl: '', MembershipSystem: '' as string | number },
  organizationFunctionalCurrency: {
    currencyCode: '',
    currencyName: '',
    symbol: '￥',
    increment: 1,
    faceValue: [] as unknown[],
  },
  currentShopAllCurrency: [] as Row[],
  /** The ways to pay here. */
  PaymentManagementData: [] as object[],
})
