import { call } from '@/api'
import type { Member } from '@/members'
import { kept } from '@/store'
import { sale } from '../sale/state'
import { clearSale } from '../sale/openSale'
import { cart, till } from '../sale/sale'

/** What a member would have bought, had it been there. */
export interface Wish extends Record<string, unknown> {
  id: number
  mbCardCode: string
  productName: string
  skuSpecValue: string
  createdTime: string
  /** 1 is to be remembered, 2 no longer. */
  intentionStatus: number
}

const update = (wishes: object[]) => call.put('retailPort', 'SdBackorderIntentionRegistration/Update', wishes)

/** Notes the goods of the cart for the member, and ends the sale. */
export async function returnShortageRegistrationRemarks(remark: string) {
  const { cardCode, mobile, memberName } = sale.memberDetail as Member
  const { ouId, shopId } = till()
  const groupId = kept.USER_INFO.get()?.groupId
  await update(
    cart().map(({ skuId, qty }) => ({
      id: 0,
      groupId,
      ouId,
      shopId,
      mbCardCode: cardCode,
      mobile,
      memberName,
      skuId,
      qty,
      remark,
      intentionStatus: 1,
    })),
  )
  clearSale()
}

async function askWishes(memberCard: string) {
  const { ouId, shopId } = till()
  return (
    (await call.post<Wish[] | null>('retailPort', 'SdBackorderIntentionRegistration/GetBackorderIntention', {
      ouIds: [ouId],
      shopIds: [shopId],
      memberCard,
    })) ?? []
  )
}
/** What this member still waits for. */
export const openWishes = ({ cardCode }: Pick<Member, 'cardCode'>) => askWishes(cardCode)

/** Its service takes a whole registration: what colleagues have changed in it since stays. One that is no longer open needs nothing. */
export async function noMoreReminders({ id, mbCardCode }: Wish) {
  const now = (await askWishes(mbCardCode)).find((wish) => wish.id === id)
  if (now) await update([{ ...now, intentionStatus: 2 }])
}
