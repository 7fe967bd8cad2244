import { kept } from './kept'
import type { ParameterCode } from './parameters'

type Row = Record<string, unknown>

/** The till's sign-in, its configuration and the shop's money. */
export const posSignIn = () => ({
  hasLogin: false,
  posLogin: (kept.posLogin.get() ?? null) as Row | null,
  getInfo: null as Row | null,
  printConfig: null as Row | null,
  /** The fields of the shop's record beyond the sign-in. */
  otherStoreInformation: null as Row | null,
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
