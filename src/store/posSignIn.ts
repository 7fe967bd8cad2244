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

/** The till's sign-in, its configuration and the shop's money. */
export const posSignIn = () => ({
  hasLogin: false,
  posLogin: (kept.posLogin.get() ?? null) as TillLogin | null,
  getInfo: null as Row | null,
  printConfig: null as Row | null,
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
