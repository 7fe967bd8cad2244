import { refuse, type Fields } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import { employees } from '../world/employees'
import { lastBought, orders } from '../till/orders'
import { addressesOf, saveAddress } from './addresses'
import { cardOperations } from './cards'
import { couponGoods, exchangeable, gifts } from './couponGoods'
import { guideOperations } from './guideOfMember'
import { heldPoints, hold, isHeld, openHolds, release } from './holds'
import { fanCoupons, fitsGoods, outsideCouponOperations } from './outsideCoupons'
import { searchMembers } from './memberSearch'
import { grades, members, register, tagGroups, type Known } from './people'
import { depositTotals } from './recharges'
import { registerConfig } from './registerConfig'

type Operation = (
  world: World,
  input: Fields,
  user: Account,
) => { resultInfo?: unknown; data?: unknown; msg?: string; totalCount?: number; errCode?: number; errMsg?: string }

const findMember = (world: World, code: unknown) =>
  members(world).find(({ cardCode, mobile }) => [cardCode, mobile].includes(String(code)))
const memberOf = (world: World, code: unknown) => findMember(world, code) ?? refuse('没有找到该会员')

/** The coupons that the order of this moment has used. Requests for the customer as of that moment still find them. */
const usedAt = (world: World, moment: unknown) =>
  orders(world)
    .filter(({ billDate }) => billDate === moment)
    .flatMap(({ couponList }) => ((couponList ?? []) as Fields[]).map(({ couponCode }) => String(couponCode)))

/** A member as tills see them: without what is used up, and with what is held. */
function memberRecord(world: World, { tagIds: _tags, registered: _when, coupons, ...member }: Known, moment?: unknown) {
  const availableIntegral = member.integral - heldPoints(world, member)
  const codesUsedThen = usedAt(world, moment)
  const shownCoupons = coupons.filter(
    (coupon) =>
      codesUsedThen.includes(coupon.couponCode) || (!coupon.used && Date.parse(coupon.effectiveEnd) > Date.now()),
  )
  return {
    ...member,
    expendLasttime: lastBought(world, member.cardCode)?.billDate ?? member.expendLasttime,
    availableIntegral,
    coupons: shownCoupons.map(({ productId: _product, ...coupon }) => ({
      ...coupon,
      isOccupied: isHeld(world, coupon.couponCode) ? 1 : 0,
    })),
  }
}

function couponOfCode(world: World, code: unknown) {
  for (const member of members(world)) {
    const coupon = member.coupons.find(({ couponCode }) => couponCode === code)
    if (coupon) return { member, coupon }
  }
  return refuse(`优惠券 ${String(code)} 不存在`)
}

/** A coupon with the member who has it. */
function ownCoupon(world: World, code: unknown) {
  const { member, coupon } = couponOfCode(world, code)
  return { ...coupon, cardCode: member.cardCode }
}

/** The answer contains the code, since the till compares it. */
function sendCode(world: World, mobile: string) {
  const code = String(1000 + Math.floor(Math.random() * 9000))
  sentCodes(world).set(mobile, code)
  console.log(`sandbox: 会员验证码 ${code} → ${mobile}`)
  return { data: code }
}
/** The last code that each phone was sent, for the tester who plays the customer. */
export const sentCodes = (world: World) => world.keep('memberCodes', () => new Map<string, string>())
export const sentCode = (world: World, mobile: string) => sentCodes(world).get(mobile)

export const operations: Record<string, Operation> = {
  ...cardOperations,
  ...guideOperations,
  ...outsideCouponOperations,
  searchMember: (world, input) => ({
    resultInfo: memberRecord(world, memberOf(world, input.memberCardCodeOrMobile), input.validTime),
  }),
  VarnelMemberList: searchMembers,
  VarnelGradeList: () => ({ data: grades, totalCount: grades.length }),
  GetRegisterConfig: () => ({ resultInfo: registerConfig }),
  RegisterByConfig(world, input) {
    const values = Object.fromEntries((input.items as Fields[]).map(({ name, value }) => [name, value]))
    const mobile = String(values.Mobile ?? '')
    if (findMember(world, mobile)) refuse('该手机号已注册')
    if (values.Sex && !['F', 'M'].includes(String(values.Sex))) refuse('性别不正确')
    return {
      resultInfo: memberRecord(
        world,
        register(world, {
          memberName: String(values.MemberName ?? ''),
          mobile,
          birthDate: String(values.BirthDate ?? ''),
          registered: {
            at: Date.now(),
            shopId: world.shops.find(({ shopCode }) => shopCode === input.shopCode)?.id,
            employeeId: employees(world).find(({ employeeCode }) => employeeCode === input.shopEmployeesCode)?.id,
          },
        }),
      ),
    }
  },
  GetAllAddressListByMember: (world, input) => ({ data: addressesOf(world, input.memberCardCodeOrMobile) }),
  EditMemberAddress: (world, input) => ({ data: saveAddress(world, input) }),
  SendMessageCenterSms: (world, { mobile }) => sendCode(world, mobile),
  SendWxMsg: (world, { mobile }) => sendCode(world, mobile),
  /** Accepts the one password that all members have, and the one code of the members' app. */
  VerifyMemberPwd: (_world, { verifyCode, isDynamicCode }) =>
    verifyCode === (isDynamicCode ? '888888' : '123456') ? { resultInfo: {} } : refuse('密码或动态码错误'),
  SearchTagGroupAndTags(world, input) {
    const { tagIds } = memberOf(world, input.memberCardCode)
    return {
      data: tagGroups.map((group) => ({
        ...group,
        tags: group.tags.map((tag) => ({ ...tag, isSelected: tagIds.includes(tag.id) })),
      })),
    }
  },
  MemberCoverTags(world, input) {
    memberOf(world, input.memberCardCode).tagIds = (input.tagIds as unknown[]).map(Number)
    return { data: true }
  },
  QueryQrCode: (_world, { employeeCode }) => ({
    msg: `https://demo.test/join?guide=${encodeURIComponent(employeeCode)}`,
  }),

  OccupyIntegralAndCoupon(world, input) {
    const member = memberOf(world, input.memberCardCodeOrMobile)
    const answer = hold(world, member, Number(input.occupyIntegral), input.couponCodes as string[])
    return {
      resultInfo: {
        isSuccess: 'respondCode' in answer,
        respondCode: '',
        message: null,
        ...answer,
        availableIntegral: member.integral - heldPoints(world, member),
      },
    }
  },
  ReleaseByGuId(world, input) {
    release(world, input.jRespondCode || input.kRespondCode)
    return { resultInfo: { isOK: true, msg: '成功' } }
  },
  ReleaseCouponByMember(world, input) {
    const { cardCode } = memberOf(world, input.cardCodeOrMobile)
    for (const { respondCode, couponCodes } of openHolds(world).filter((one) => one.cardCode === cardCode))
      if (couponCodes.length) release(world, respondCode)
    return { resultInfo: { isOK: true, msg: '成功' } }
  },
  SearchIntegralAndCouponReleaseLogByGuId: (world, input) => ({
    resultInfo: {
      couponOccupys: [
        { isReleased: !openHolds(world).some(({ respondCode }) => respondCode === input.couponRespondCode) },
      ],
    },
  }),
  /** Without `isCertiCardStatus` the request is about the used coupons of a returned order. */
  CouponsUsedCheckBool(world, input) {
    const { coupons } = memberOf(world, input.memberCardCodeOrMobile)
    const checkedCoupons = (input.couponCodes as string[]).map((code) => ({
      couponCodes: code,
      isEnableUse: [...coupons, ...fanCoupons(world)].some(
        (coupon) => coupon.couponCode === code && !(coupon.used && input.isCertiCardStatus),
      ),
    }))
    const unusableCoupon = checkedCoupons.find(({ isEnableUse }) => !isEnableUse)
    return {
      resultInfo: {
        isEnableUse: !unusableCoupon,
        msg: unusableCoupon ? `优惠券 ${unusableCoupon.couponCodes} 不可用` : '',
        couponUsedOutPutDto: checkedCoupons,
      },
    }
  },
  SearchExchangeCouponCodeDetail(world, input) {
    const { member, coupon } = couponOfCode(world, input.couponCode)
    if (coupon.used) refuse(`优惠券 ${coupon.couponCode} 已使用`)
    if (Date.parse(coupon.effectiveEnd) < Date.now()) refuse(`优惠券 ${coupon.couponCode} 已过期`)
    const { productId: _product, couponTypeid: couponTypeId, ...terms } = coupon
    return { data: { ...terms, couponTypeId, cardCode: member.cardCode, memberCode: '' } }
  },
  SearchSkuOfExchangeCoupon(world, input) {
    const { coupon } = couponOfCode(world, input.couponCode)
    return couponGoods(exchangeable(world, coupon.productId), input, 9.9)
  },
  SearchSkuOfGiftCoupon(world, input) {
    if (!couponOfCode(world, input.couponCode).coupon.isGift) refuse('不是赠品券')
    return couponGoods(gifts(world), input, 0)
  },
  ExchangeCouponUsedCheck(world, input) {
    const { coupon } = couponOfCode(world, input.couponCode)
    const allowedSkuIds = exchangeable(world, coupon.productId).map(({ skuId }) => skuId)
    if ((input.skuList as Fields[]).some(({ skuId }) => !allowedSkuIds.includes(Number(skuId))))
      refuse('购物车中有不可兑换的商品')
    return { data: true }
  },
  ProductUsedCheckBool: () => ({ resultInfo: { isEnableUse: true, msg: '' } }),
  GetCouponEffByCode: (world, input) => ({
    data: (input.couponCodes as string[]).map((code) => {
      // Sold orders also contain fans' coupons, which belong to no member.
      const coupon = fanCoupons(world).find(({ couponCode }) => couponCode === code) ?? couponOfCode(world, code).coupon
      return { couponCode: code, effStartTime: coupon.effectiveStart, effEndTime: coupon.effectiveEnd }
    }),
  }),
  SearchCollarCardByCode: (world, input) => ({
    data: (input.couponNumbers as string[]).map((code) => {
      const fanCoupon = fanCoupons(world).find((one) => one.couponCode === code.toUpperCase())
      if (fanCoupon && !fitsGoods(world, fanCoupon, input.barCodes)) refuse(`${fanCoupon.couponName} 不能用于这些商品`)
      const { couponTypeid: couponTypeId, productId: _product, ...coupon } = fanCoupon ?? ownCoupon(world, code)
      if (coupon.used) refuse(`优惠券 ${code} 已使用`)
      return { ...coupon, couponTypeId }
    }),
  }),
  PosDepositTotal: (world, input) => ({ errCode: 0, errMsg: '', data: depositTotals(world, input) }),
}
