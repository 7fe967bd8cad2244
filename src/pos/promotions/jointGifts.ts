import { ref, shallowRef } from 'vue'
import { call } from '@/api'
import { orNothing } from '@/changes'
import { patch, plainDay } from '@/common'
import { sale } from '../sale/state'
import { order, till } from '../sale/sale'
import { isOn } from '../counter/switches'
import type { Activity } from '../cart/activity'
import { momentText } from '../counter/moment'
import { memberModel } from './request'

/** An activity that several shops of a place give a present for. */
export type JointGift = Omit<Activity, 'activityId' | 'activityTypeId'> & { id: number }

/** The joint gifts on offer now, for this shop and member. */
export const jointGiftData = shallowRef<JointGift[]>([])
/** The request for joint gifts got no answer, so there may be some. */
export const jointGiftsAreUnknown = ref(false)
let latestRequestNo = 0

/** Requests the joint gifts again. An error is thrown, and leaves no gifts. */
export async function jointGiftOpen() {
  const requestNo = ++latestRequestNo
  const { ouId, shopId } = till()
  const mayOffer = isOn('isOpenJointGiftActivity') && shopId && !sale.returnGoodsDatas
  let refusalError: unknown
  try {
    const request = { ouId, shopId, activityDateTime: momentText(), memberInfo: memberModel() }
    const path = 'McJointGiftActManagement/GetMcJointGiftActs'
    const ask = () => call.post<JointGift[] | null>('mcOuPrice', path, request, { quiet: true })
    const gifts = mayOffer ? await orNothing(ask(), (refusal) => (refusalError = refusal)) : []
    if (requestNo !== latestRequestNo) return
    jointGiftsAreUnknown.value = false
    jointGiftData.value = (gifts ?? []).map((gift) => ({
      ...gift,
      effectiveStart: plainDay(gift.effectiveStart),
      effectiveEnd: plainDay(gift.effectiveEnd),
    }))
  } catch (error) {
    if (requestNo === latestRequestNo) {
      jointGiftData.value = []
      jointGiftsAreUnknown.value = true
    }
    throw error
  }
  if (refusalError) throw refusalError as Error
}

/** Sets the order's joint gift, or none. */
export const selectJointGift = (gift?: JointGift) =>
  void patch(order(), {
    activityId: gift?.id ?? null,
    activityCode: gift?.activityCode ?? '',
    activityName: gift?.activityName ?? '',
  })
