import { call, type Translate } from '@/api'
import { useAttempt, type Found } from '@/changes'
import type { Member } from '@/members'
import { kept } from '@/store'
import { sale } from '../sale/state'
import { splitCommodityBySku } from '../cart/totals'
import { clearSale } from './clearSale'
import { cart, till } from '../sale/sale'

/** Goods that a member wanted to buy, but the shop lacked. */
export interface Wish {
  id: number
  mbCardCode: string
  productName: string
  skuSpecValue: string
  createdTime: string
  skuId: number
  qty: number
  /** 1: still to be reminded of; 2: no longer. */
  intentionStatus: number
}

const update = (wishes: object[]) => call.put('retailPort', 'SdBackorderIntentionRegistration/Update', wishes)

async function askWishes(memberCard: string) {
  const { ouId, shopId } = till()
  return (
    (await call.post<Wish[] | null>('retailPort', 'SdBackorderIntentionRegistration/GetBackorderIntention', {
      ouIds: [ouId],
      shopIds: [shopId],
      memberCard: [memberCard],
    })) ?? []
  )
}
/** The goods that this member still waits for. */
export const pendingWishes = ({ cardCode }: Pick<Member, 'cardCode'>) => askWishes(cardCode)

type Goods = Pick<Wish, 'skuId' | 'qty'>
const isIn = (list: Goods[]) => (one: Goods) =>
  list.some((other) => Number(other.skuId) === Number(one.skuId) && Number(other.qty) === Number(one.qty))

/** The goods sent for a member, and the ids of earlier wishes. */
interface Registration {
  cardCode: string
  goods: Goods[]
  known: number[]
}

/** Registers what the shop lacks, once for each member: a second tap finds what the first has done. */
export function useWishes(t: Translate) {
  const customer = () => sale.memberDetail

  async function find({ cardCode, goods, known }: Registration): Promise<Found<unknown>> {
    const own = (await askWishes(cardCode)).filter(({ id }) => !known.includes(id))
    return goods.every(isIn(own)) ? { result: own } : 'missing'
  }
  const registration = useAttempt<Registration>({
    name: () => `wish:${till().shopId}:${customer()?.cardCode}`,
    find,
    t,
    texts: { doing: ['Saving2', '登记中，请稍候'] },
  })

  function register(goods: Goods[], remark: string) {
    const { cardCode, mobile, memberName } = customer()!
    const { ouId, shopId } = till()
    const common = {
      id: 0,
      groupId: kept.USER_INFO.get()?.groupId,
      ouId,
      shopId,
      mbCardCode: cardCode,
      mobile,
      memberName,
    }
    return registration.send(
      async () => ({ cardCode, goods, known: (await askWishes(cardCode)).map(({ id }) => id) }),
      () => update(goods.map((one) => ({ ...common, ...one, remark, intentionStatus: 1 }))),
    )
  }

  /** Registers goods for the member, each once. Returns whether that worked; if not, the user has been told why. */
  async function wish(goods: Goods[], remark = '') {
    const earlier = await registration.settle()
    if (earlier === 'open') return false
    const isThere = isIn(earlier === 'missing' ? [] : earlier.note.goods)
    const left = goods.filter((one) => !isThere(one))
    return !left.length || !!(await register(left, remark))
  }

  return {
    wish,
    /** Registers the cart's goods as wishes, and ends the sale. */
    async returnShortageRegistrationRemarks(remark: string) {
      const goods = splitCommodityBySku(cart()).map(({ skuId, qty }) => ({ skuId, qty }))
      if (!(await wish(goods, remark))) return false
      clearSale()
      return true
    },
  }
}

/**
 * Ends a reminder, unless it has ended already. The service takes the whole record: it is read first, to keep what
 * colleagues have changed.
 */
export async function noMoreReminders({ id, mbCardCode }: Wish) {
  const now = (await askWishes(mbCardCode)).find((wish) => wish.id === id)
  if (now) await update([{ ...now, intentionStatus: 2 }])
}
