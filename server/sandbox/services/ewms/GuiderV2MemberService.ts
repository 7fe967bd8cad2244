import { dateOf, momentOf } from '../../world/clock'
import { customersOf, hasBirthday, memberOf, rowOf, setTags, tags, type Customer } from '../../guider/customers'
import { employeeOf, guideOf, employeeWritingOff } from '../../guider/guides'
import { groupClasses, groupOf, reports } from '../../guider/segments'
import { codeRecords, lookUpCode, writeOffCode } from '../../memberSystem/activityCodes'
import { couponsOfMember, couponUses, lookUpCoupon, writeOffCoupon } from '../../memberSystem/couponUses'
import { grades, pointsLog } from '../../memberSystem/people'
import { paged, refuse, service, type Request } from '../../service'

const never = '0001-01-01T00:00:00'

function detailsOf({ world }: Request, customer: Customer) {
  const { id, customerId, name, cardCode, mobile, birth, joined, gradeId, tagIds, remark, sex } = customer
  const guide = employeeOf(world, customer.employeeId)
  const shop = world.shops.find((other) => guide?.shopIds.includes(other.id))
  const lastShop = world.shops.find((other) => other.id === customer.lastShopId) ?? shop
  return {
    id,
    customerId,
    ouId: 3,
    memberName: name,
    cardCode,
    moblie: mobile,
    birthYear: birth.year,
    birthMonth: birth.month,
    birthDay: birth.day,
    createdTime: joined,
    expendLastTime: customer.lastPurchase || never,
    expendLastShop: customer.lastPurchase ? lastShop?.shopName : '',
    totalExpendAmount: customer.spent,
    totalExpendTime: customer.purchases,
    unitPrice: customer.purchases ? Math.round((customer.spent / customer.purchases) * 100) / 100 : 0,
    age: dateOf().year - birth.year,
    sex,
    gradeId_GradeName: grades.find((grade) => grade.gradeId === gradeId)?.gradeName ?? '',
    regSourceidTValue: '门店',
    svrEmployeeId_EmployeeName: guide?.employeeName,
    svrShopId_ShopName: shop?.shopName,
    adAreaLevel1: '浙江省',
    adAreaLevel2: '杭州市',
    adAreaLevel3: '上城区',
    remark,
    externalUserid: '',
    portraitUrl: '',
    guderFanTagList: [],
    tagList: tags({ automatic: true })
      .flatMap(({ tagList }) => tagList)
      .filter((tag) => tagIds.includes(tag.id)),
  }
}

/** A member of this guide, or of no guide yet. Members of other guides are not found. */
const memberAsked = (request: Request) =>
  memberOf(request.world, guideOf(request), Number(request.input.memberId)) ?? refuse('会员不存在')

/** Guides write coupons off where they work. */
const notOwnShop = { code: 1, msg: '您不在这家店铺工作' }

interface Bounds {
  startValue?: number | string | null
  endValue?: number | string | null
}
const isWithin = (value: number, bounds: Bounds | null | undefined) => {
  const { startValue, endValue } = bounds ?? {}
  return (
    (startValue == null || startValue === '' || value >= Number(startValue)) &&
    (endValue == null || endValue === '' || value <= Number(endValue))
  )
}
const isBetween = (time: string, bounds: Bounds | null | undefined) => {
  const { startValue, endValue } = bounds ?? {}
  return (
    (!startValue && !endValue) ||
    (!!time &&
      (!startValue || Date.parse(time) >= momentOf(startValue)) &&
      (!endValue || Date.parse(time) <= momentOf(endValue)))
  )
}
/** Tests a customer against the other filters. */
const fits = (
  customer: Customer,
  {
    expendAmount,
    billCount,
    memberIntergral,
    expendTime,
    joinMemberTime,
    mbGroupIdList = [],
    byType,
    dtlId,
  }: Request['input'],
) =>
  isWithin(customer.spent, expendAmount) &&
  isWithin(customer.purchases, billCount) &&
  isWithin(customer.integral, memberIntergral) &&
  isBetween(customer.lastPurchase, expendTime) &&
  isBetween(customer.joined, joinMemberTime) &&
  (!mbGroupIdList.length || mbGroupIdList.some((id: unknown) => groupOf(id)(customer))) &&
  (!byType || (!!customer.id && !!reports[Number(byType)]?.find(({ id }) => id === Number(dtlId))?.has(customer)))

const rounded = (value: number) => Math.round(value * 100) / 100
/** Whether a customer is among the guide's contacts. */
const isFriend = ({ customerId }: Customer) => customerId % 3 > 0

/** The guide's members by segment, with the purchases of each. */
function analysed(request: Request) {
  const members = customersOf(request.world, guideOf(request).id).filter(({ id }) => id)
  const total = members.reduce((sum, { spent }) => sum + spent, 0)
  return (reports[Number(request.input.byType)] ?? refuse('没有这个报表')).map(({ id, name, has }) => {
    const segmentMembers = members.filter(has)
    const [amount, bills] = [
      segmentMembers.reduce((sum, { spent }) => sum + spent, 0),
      segmentMembers.reduce((sum, { purchases }) => sum + purchases, 0),
    ]
    return {
      dtlId: id,
      name,
      memberQty: segmentMembers.length,
      memberQtyRate: members.length ? segmentMembers.length / members.length : 0,
      billCount: bills,
      payamount: rounded(amount),
      custPrice: bills ? rounded(amount / bills) : 0,
      payamountRate: total ? amount / total : 0,
    }
  })
}

/** A member's purchases, as lists show them. */
const spendingOf = ({ spent, purchases, integral, lastPurchase, pieces, discount }: Customer) => ({
  totalExpendAmount: spent,
  integralTotal: integral,
  aboutToExpireIntegral: Math.floor(integral / 500) * 50,
  payamount: purchases ? rounded(spent / purchases) : 0,
  custPrice: purchases ? rounded(spent / purchases) : 0,
  unitPrice: purchases && pieces ? rounded(spent / purchases / pieces) : 0,
  associatedRate: purchases ? pieces : 0,
  discount: purchases ? discount : 1,
  expendLastTime: lastPurchase || '3000-01-01T00:00:00',
})

export default service(
  ['MPOS', 'guider'],
  {
    GetMemberListBySerReport: analysed,
    GetMemberListBySerReportDetail: analysed,
    GetGroupEmployee(request) {
      const ownCustomers = customersOf(request.world, guideOf(request).id)
      const quickName = String(request.input.quickName ?? '')
      return groupClasses.map(({ mbclassName, groups }) => ({
        mbclassName,
        list: groups
          .filter(([, name]) => name.includes(quickName))
          .map(([id, mbgroupName, remark, isInGroup]) => ({
            id,
            mbgroupName,
            memberCount: ownCustomers.filter(isInGroup).length,
            icon: '',
            remark,
          })),
      }))
    },
    GeGrouptMemberFriendCount(request) {
      const isIn = groupOf(request.input.mbGroupId)
      return customersOf(request.world, guideOf(request).id).filter((customer) => isIn(customer) && isFriend(customer))
        .length
    },
    GetMemberListBySerEmployee(request) {
      const { input, world } = request
      const { gradeList = [], tagList = [], birthStartTime, birthEndTime, onlyMember } = input
      const quickName = String(input.quickName ?? '')
      const matchingCustomers = customersOf(world, guideOf(request).id).filter(
        (customer) =>
          fits(customer, input) &&
          (input.onlineStatus == null || isFriend(customer) === (Number(input.onlineStatus) === 0)) &&
          (customer.id || (onlyMember === false && !birthStartTime)) &&
          [customer.name, customer.mobile, customer.cardCode].some((text) => text.includes(quickName)) &&
          (!gradeList.length || gradeList.map(Number).includes(customer.gradeId)) &&
          (!tagList.length || tagList.some((id: unknown) => customer.tagIds.includes(Number(id)))) &&
          (!birthStartTime || hasBirthday(customer, birthStartTime, birthEndTime)),
      )
      // Pages are counted from 1, but 0 also means the first page.
      const size = Number(input.maxResultCount ?? 10)
      return paged(
        matchingCustomers.map((customer) => ({ ...rowOf(customer), ...spendingOf(customer) })),
        { skipCount: Math.max(0, Number(input.skipCount ?? 1) - 1) * size, maxResultCount: size },
      )
    },
    GetEmployeeFriend(request) {
      const all = customersOf(request.world, guideOf(request).id)
      const memberCount = all.filter(({ id }) => id).length
      return { totalCount: all.length, memberCount, fanCount: all.length - memberCount }
    },
    GetMemberInfo(request) {
      const { input, world } = request
      if (input.customerId)
        return detailsOf(
          request,
          customersOf(world, guideOf(request).id).find(({ customerId }) => customerId === Number(input.customerId)) ??
            refuse('客户不存在'),
        )
      return detailsOf(request, memberAsked(request))
    },
    GetAllGrades: () => grades.map(({ gradeId, gradeName }) => ({ id: gradeId, gradeName })),
    GetAllTags: ({ input }) => tags({ automatic: input.IncludeAuto === 'true' }),
    /** Replaces all tags of the member. */
    AddMemberTags(request) {
      const { input, world } = request
      setTags(
        world,
        memberAsked(request),
        input.tagList.map(({ tagId }: { tagId: unknown }) => Number(tagId)),
      )
      return true
    },
    UpdateMemberBirth(request) {
      const { input } = request
      const customer = memberAsked(request)
      if (customer.birthChanged) return { success: false, desc: '生日只能修改一次' }
      customer.birth = { year: Number(input.birthYear), month: Number(input.birthMonth), day: Number(input.birthDay) }
      customer.birthChanged = true
      return { success: true, desc: '' }
    },
    GetMemberPoints(request) {
      const { id, integral, purchases } = memberAsked(request)
      const loggedRows = pointsLog(request.world)
        .filter(({ memberId }) => memberId === id)
        .map(({ points, description, at }) => ({
          description,
          createdAt: at,
          point: Math.abs(points),
          type: points > 0 ? 1 : 2,
          isNeedSensitivity: false,
        }))
      const purchaseRows = Array.from({ length: Math.min(purchases, 25) }, (_, index) => ({
        description: index % 4 === 3 ? '积分抵现' : '购物积分',
        createdAt: new Date(Date.now() - (index * 19 + 3) * 86_400_000).toISOString(),
        point: 50 + ((index * 37) % 200),
        type: index % 4 === 3 ? 2 : 1,
        isNeedSensitivity: false,
      }))
      const { totalCount: total, items: data } = paged([...loggedRows, ...purchaseRows], request.input)
      return { total, totalPoint: integral, data }
    },
    GetMemberSvrEmployeeList(request) {
      const customer = memberAsked(request)
      const guide = employeeOf(request.world, customer.employeeId)
      const shop = request.world.shops.find(({ id }) => guide?.shopIds.includes(id))
      return [
        {
          headimgUrl: '',
          svrEmployeeName: guide?.employeeName,
          svrShopName: shop?.shopName,
          svrShopCode: shop?.shopCode,
          svrEmployeeMobile: guide?.mobile,
          createdTime: customer.joined,
          isSvrEmployee: true,
        },
      ]
    },
    GetCheckLuckDetail(request) {
      const { shopIds } = employeeWritingOff(request)
      return lookUpCode(request.world, request.input, shopIds[0])
    },
    CheckLuck(request) {
      const { id: employeeId, shopIds } = employeeWritingOff(request)
      return writeOffCode(request.world, request.input, { employeeId, shopId: shopIds[0] })
    },
    GetCheckLuckRecords(request) {
      const { id } = employeeWritingOff(request)
      return paged(
        codeRecords(request.world, request.input, ({ employeeId }) => employeeId === id),
        request.input,
      )
    },
    GetCouponCodeInfo(request) {
      guideOf(request)
      return lookUpCoupon(request.world, request.input.couponCode, 1)
    },
    GetAllCounponUseByMemberId(request) {
      const { shopIds } = guideOf(request)
      return shopIds.includes(Number(request.input.shopId))
        ? couponsOfMember(request.world, request.input.cardCodeOrMobile)
        : notOwnShop
    },
    UseCoupon(request) {
      const { id: employeeId, shopIds } = guideOf(request)
      const shopId = Number(request.input.shopId)
      return shopIds.includes(shopId)
        ? writeOffCoupon(request.world, request.input.couponCode, 1, { employeeId, shopId })
        : notOwnShop
    },
    GetCouponUseRecords: (request) =>
      paged(couponUses(request.world, guideOf(request).id, request.input), request.input),
  },
  { openMethods: ['GetCheckLuckDetail', 'CheckLuck', 'GetCheckLuckRecords'] },
)
