import { call, type Text } from '@/api'
import { guide, workShops } from '@/guider/guide'
import { pageAddress, stored } from '@/platform'
import { kept } from '@/store'
import {
  couponRecords,
  recordsOf,
  writeOffGuideCoupon,
  type CodeAnswer,
  type CodeService,
  type Found,
  type Way,
} from '@/writeOff'

export const texts = 'guider_promotionalCodeVerification'
const folder = '/pages/guider/promotionalCodeVerification'

/**
 * The shop that the guide has chosen, and the workplace at that time: at another workplace, the choice no longer
 * applies.
 */
const chosenPlace = stored<{ ISshop: number; shopId: number; at?: number }>(
  'promotionalCodeVerificationselectSetting',
  {
    in: 'session',
    until: 'signOut',
  },
)
export const hasSeveralShops = () => (guide.record.shopIdList?.length ?? 0) > 1
/**
 * The shop in which the user works. Undefined in a warehouse, which may have the same number as a shop, but gives out
 * nothing.
 */
function workplace() {
  const shop = kept.CurrentShop.get()
  return shop?.type ? undefined : shop?.id
}
export const choosePlace = (shopId: number) => chosenPlace.set({ ISshop: 1, shopId, at: workplace() })
/**
 * The chosen shop, or the one in which the user works now, both with the user's organisation. Otherwise it is the
 * guide's first shop, with the guide's own organisation.
 */
export function place() {
  const here = workplace()
  const chosen = chosenPlace.get()
  const shopId = chosen?.at === here && chosen?.shopId ? chosen.shopId : here
  if (hasSeveralShops() && shopId && guide.record.shopIdList!.includes(shopId))
    return { shopId, ouId: Number(kept.ouId.get()) }
  return { shopId: guide.shopId ?? 0, ouId: guide.record.employeeOuId ?? 0 }
}
/** The name of a shop, for guides who have several. */
export const shopNameOf = async (id?: number) =>
  hasSeveralShops() ? (await workShops()).find(({ shopId }) => shopId === id)?.shopId_ShopName : undefined

export const couponService = (): CodeService => ({
  texts: [texts],
  isCoupon: true,
  codeName: ['CardVoucher', '卡券号'],
  takes: [0],
  refusedCode: 1,
  shopId: () => place().shopId,
  shopName: () => shopNameOf(place().shopId),
  records: `${folder}/verificationRecord`,
  lookUp: (couponCode) =>
    call.post<CodeAnswer>('wx', 'GuiderV2MemberService/GetCouponCodeInfo', { ouId: place().ouId, couponCode }),
  writeOff: (couponCode) => writeOffGuideCoupon({ ...place(), couponCode }),
  mayWriteOff: () => guide.can('guider_promotionalCodeVerification'),
  details: (code) => pageAddress(`${folder}/couponDetail`, { code }),
})

/** The coupons of a member, found by card or phone number. */
export const couponsOf = (cardCodeOrMobile: string) =>
  call.get<Omit<CodeAnswer, 'resultInfo'> & { resultInfo?: Found[] | null }>(
    'wx',
    'GuiderV2MemberService/GetAllCounponUseByMemberId',
    { ...place(), cardCodeOrMobile },
  )
const memberService = () => ({
  texts: [texts],
  refusedCode: 1 as const,
  lookUp: async (text: string): Promise<CodeAnswer> => ({ ...(await couponsOf(text)), resultInfo: undefined }),
  details: (inputValue: string) => pageAddress(`${folder}/writeoffCoupon`, { inputValue }),
})

export const typed: { ways: Way[] } = {
  ways: [
    {
      tab: ['byCouponCode', '按券码核销'],
      label: ['PreferentialCouponCode', '优惠券码'],
      prompt: ['PleaseEnterCouponCode', '请输入优惠券码'],
      action: ['ConfirmWriteoff', '确认核销'],
      service: couponService,
    },
    {
      tab: ['byMember', '按会员核销'],
      label: ['CardCodeOrMobile', '会员卡号/手机号'],
      prompt: ['ChangeInviterTips1', '请输入会员卡号/手机号码'],
      action: ['CheckCoupons', '查询优惠券'],
      service: memberService,
    },
  ],
}
export const details = { service: couponService, title: ['CouponDetails', '优惠券详情'] as Text }
export const recordList = {
  kind: () =>
    recordsOf<object>(texts, (body, options) => couponRecords(body as Parameters<typeof couponRecords>[0], options), {
      period: undefined,
      isOfUser: true,
      filters: [{ kind: 'dates', label: ['usageTimeStr', '核销时间'], from: 'startTime', to: 'endTime' }],
    }),
  by: () => guide.record.wxName ?? '',
}
