import { call } from '@/api'
import { AMONTDECIMAL, plainDigits } from '@/common'
import type { PageOfRows } from '@/components'
import type { Withdrawal } from '@/finance'

export interface PartnerShop {
  partnerCode: string
  /** 2 is signed, and stays so. */
  signingStatus: number
}
export interface BankCard {
  id: number
  bankCardNo: string
  bankName: string
  isDefault: boolean
}
/** 0 it is paid out, 1 it is refused, 2 it is filed. */
export interface WithdrawalAnswer {
  withdrawalStatus?: number
  message?: string
}
export interface Place {
  ouId: number
  shopId: number
}

const get = <T>(path: string, query: object) => call.get<T>('settlementPort', path, query)
/** A partner's profit from the online mall, and how it is paid out. */
export const mall = {
  shop: ({ shopId }: Place) => get<PartnerShop>('ScShop/GetInfo', { shopId }),
  sums: ({ shopId }: Place) =>
    call.post<{ proAmount: number; withdrawnAmount: number }>(
      'settlementPort',
      `Withdrawal/GeTWithdrawnCashAmount?shopId=${encodeURIComponent(shopId)}`,
    ),
  cards: (partnerCode: string) => get<BankCard[] | null>('Withdrawal/GetPartnerBackLst', { partnerCode }),
  /** The state comes alone, or in a record. */
  async status({ shopId, ouId }: Place, shopCode: string) {
    const fields = { shopIdOrCustomerId: shopId, ouid: ouId, shopCode }
    const now = await get<number | Pick<PartnerShop, 'signingStatus'> | null>('Withdrawal/GetShopInfoStatus', fields)
    return Number(typeof now === 'object' ? now?.signingStatus : now)
  },
  available: ({ shopId, ouId }: Place, shopCode: string) =>
    get<{ code: number; msg?: string; resultInfo?: { allAmount: number } }>('Withdrawal/GetShopSignContract', {
      shopId,
      ouid: ouId,
      shopCode,
    }),
  signingAddress: ({ shopId, ouId }: Place, shopCode: string) =>
    get<string>('ScWeChatInfo/GetSignContract', { ouId, shopCode, shopId }),
  withdraw: ({ shopId, ouId }: Place, amount: number, partnerBankId: number) =>
    call.post<WithdrawalAnswer | null>('settlementPort', 'Withdrawal/WithdrawalbyPartnersNew', {
      shopId,
      ouId,
      amount,
      partnerBankId,
    }),
}

/** Asks for a part of the log. */
export const withdrawals = async (
  { ouId, shopId }: Place,
  withdrawer: string,
  { skip, take, signal }: { skip: number; take: number; signal?: AbortSignal },
) =>
  (await call.post<PageOfRows<Withdrawal> | null>(
    'settlementPort',
    'Withdrawal/GetAll',
    {
      sorting: '',
      ouIds: [ouId],
      shopIds: [shopId],
      goodsPaymentBillCode: '',
      startTime: '',
      endTime: '',
      withdrawalType: 1,
      withdrawer,
      withdrawalStatus: 0,
      SkipCount: skip,
      MaxResultCount: take,
    },
    { signal },
  )) ?? { items: [], totalCount: 0 }

/**
 * A typed amount as it can be withdrawn: at most the balance, at least 1. Called when typing has ended, so that a leading 0
 * doesn't turn into 1.
 */
export function Changeinputmount(typed: string, available: number) {
  const [whole, ...decimals] = plainDigits(typed)
    .replace(/[^\d.]/g, '')
    .split('.')
  const text = `${whole}.${decimals.join('').slice(0, 2)}`
  if (!/\d/.test(text)) return ''
  return String(Math.max(1, Math.min(Number(text), AMONTDECIMAL(available, 2, 2))))
}
/** Only the last digits of the card are shown. */
export const cardText = ({ bankName, bankCardNo }: Pick<BankCard, 'bankName' | 'bankCardNo'>) =>
  `${bankName} **** ${bankCardNo.replace(/\s/g, '').slice(-4)}`
