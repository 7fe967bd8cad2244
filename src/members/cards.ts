import { codes, operation, shop, type Reply } from './operation'

/** A gift card, as its code finds it. */
export interface GiftCard {
  giftCardCode: string
  giftCardName: string
  balance: number
  /** The part of their price that goods cost with this card. */
  disCount: number
  /** The card can only be used with its password. */
  isPwd: boolean
  /** The card can be used for one sale only, with its whole balance. */
  isDisposable: boolean
  /** Goods bought with it cost their regular price. */
  regularSaleEnabled: boolean
}

/** `code` -2: nobody knows the card. */
export const QueryGiftCard = operation('QueryGiftCard', {
  body: (memberCardCodeOrMobile: string, giftCardCode: string, pwd: string, notCheckPwd = false) => ({
    ...shop(),
    memberCardCodeOrMobile,
    giftCardCode,
    pwd,
    notCheckPwd,
  }),
  answer: ({ code, msg, resultInfo }: Reply) => ({ code, msg, cards: (resultInfo as GiftCard[] | null) ?? [] }),
  closed: { code: 0, msg: '', cards: [] as GiftCard[] },
  unchecked: true,
  log: 'refusals',
})

/** Reserves an amount on a card, beside what `respondCode` reserves there already. */
export const CreateIntegralOccupy = operation('CreateIntegralOccupy', {
  body: (memberCardCodeOrMobile: string, giftcardCode: string, amount: number, respondCode = '') => {
    const { groupCode, ouCode, areaCode, shopCode } = codes()
    return {
      groupCode,
      memberCardCodeOrMobile,
      channelOuCode: ouCode,
      channelAreaCode: areaCode,
      channelTypeId: 1,
      channelCode: shopCode,
      amount,
      respondCode,
      giftcardCode,
    }
  },
  closed: {} as { respondCode?: string },
  log: 'refusals',
})

export interface HeldCard {
  giftCardCode: string
  isReleased: boolean
  /** The card exists. */
  isExitis: boolean
  /** The card may be used. */
  status: boolean
}
export const CheckOccupy = operation('CheckOccupy', {
  body: (giftcards: { respondCode: string; giftcardcode: string }[]) => {
    const { groupCode, ouCode } = codes()
    return { groupCode, ouCode, giftcards }
  },
  closed: [] as HeldCard[],
  log: 'refusals',
})

interface Deposit {
  availableDepositAmount?: number
}
/** The balance of a member's account: one record, by itself or in a list. */
export const GetMemberDeposit = operation('GetMemberDeposit', {
  body: (memberCardCode: string) => ({ memberCardCode, ...shop() }),
  answer: ({ data }): Deposit => [data as Deposit | Deposit[] | null].flat()[0] ?? {},
  closed: {},
})

interface Reserved {
  isSuccess?: boolean
  respondCode?: string
  message?: string
}
/** Reserving and freeing accounts is possible for every chain, and isn't logged. */
const always = {
  isOpen: () => true,
  // `isSuccess` in the answer says whether it is done. The code counts only if `isSuccess` is missing.
  codeOf: ({ data, code }: Partial<Reply>) => ((data as Reserved | null)?.isSuccess == null && Number(code)) || 0,
  log: 'nothing' as const,
  closed: {} as Reserved,
  answer: ({ data }: Reply) => (data ?? {}) as Reserved,
}
export const OccupyDeposit = operation('OccupyDeposit', {
  ...always,
  body: (cardCode: string, occupyDeposit: number) => ({ ...shop(), cardCode, occupyDeposit }),
})
/**
 * Without a code, everything that is reserved on the account here is freed. That is assumed: otherwise a reservation
 * without an answer stays.
 */
export const ReleaseDeposit = operation('ReleaseDeposit', {
  ...always,
  body: (cardCode: string, reponseCode: string) => ({ ...shop(), cardCode, reponseCode }),
})
