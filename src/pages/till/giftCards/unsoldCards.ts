import { call } from '@/api'

interface FoundCard {
  giftcardDetailId: number
  giftcardCode: string
  minDenomination: number
  maxDenomination: number
  price: number
  denomination: number
}
interface FoundKind {
  id: number
  giftcardName: string
  backgroundPicture?: string
  fixedDenomination: number
  price: number
  collecs?: FoundCard[] | null
}

/** The shop for which cards are looked up. With `openCollec` it finds only cards that it has received. */
export interface CardSeller {
  ouId: number
  shopId: number
  openCollec?: boolean
}

/** A card that may be sold here, with its kind: nothing where there is no such card, or somebody has bought it. */
export async function unsoldCard({ ouId, shopId, openCollec }: CardSeller, cardCode: string, timeout: number) {
  const kind = await call.post<FoundKind | null>(
    'crmPort',
    'CrmGiftCardSalesOrderManagement/GetMarketableByScanCode',
    {
      collecOuId: ouId,
      collecShopId: shopId,
      openCollec,
      cardCode,
      skipCount: 0,
      maxResultCount: 999,
    },
    { quiet: true, timeout },
  )
  const card = kind?.collecs?.at(-1)
  return kind && card && { kind, card }
}
