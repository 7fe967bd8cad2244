import { customersOf, hasBirthday, rowOf, setTags, tags, type Customer } from '../../guide/customers'
import { employeeOf, guideOf } from '../../guide/guides'
import { grades } from '../../memberSystem/people'
import { paged, refuse, service, type Request } from '../../service'

const never = '0001-01-01T00:00:00'

function detailsOf({ world }: Request, customer: Customer) {
  const { id, customerId, name, cardCode, mobile, birth, joined, gradeId, tagIds, remark, sex } = customer
  const guide = employeeOf(world, customer.employeeId)
  const shop = world.shops.find((other) => guide?.shopIds.includes(other.id))
  return {
    id, customerId, ouId: 3, memberName: name, cardCode, moblie: mobile, birthYear: birth.year, birthMonth: birth.month, birthDay: birth.day, createdTime: joined, expendLastTime: customer.lastPurchase || never,
    expendLastShop: customer.lastPurchase ? shop?.shopName : '', totalExpendAmount: customer.spent, totalExpendTime: customer.purchases, unitPrice: customer.purchases ? Math.round((customer.spent / customer.purchases) * 100) / 100 : 0,
    age: new Date().getFullYear() - birth.year, sex, gradeId_GradeName: grades.find((grade) => grade.gradeId === gradeId)?.gradeName ?? '', regSourceidTValue: '门店', svrEmployeeId_EmployeeName: guide?.employeeName, svrShopId_ShopName: shop?.shopName,
    adAreaLevel1: '浙江省', adAreaLevel2: '杭州市', adAreaLevel3: '上城区', remark, externalUserid: '', portraitUrl: '', guderFanTagList: [],
    tagList: tags({ automatic: true }).flatMap(({ tagList }) => tagList).filter((tag) => tagIds.includes(tag.id)),
  }
}

/** A member whom this guide serves; another's is nobody to her. */
const memberAsked = (request: Request) =>
  customersOf(request.world, guideOf(request).id).find(({ id }) => id && id === Number(request.input.memberId)) ?? refuse('会员不存在')

export default service({
  GetMemberListBySerEmployee(request) {
    const { input, world } = request
    const { gradeList = [], tagList = [], birthStartTime, birthEndTime, onlyMember } = input
    const quickName = String(input.quickName ?? '')
    const found = customersOf(world, guideOf(request).id).filter(
      (customer) =>
        (customer.id || (onlyMember === false && !birthStartTime)) &&
        [customer.name, customer.mobile, customer.cardCode].some((text) => text.includes(quickName)) &&
        (!gradeList.length || gradeList.map(Number).includes(customer.gradeId)) &&
        (!tagList.length || tagList.some((id: unknown) => customer.tagIds.includes(Number(id)))) &&
        (!birthStartTime || hasBirthday(customer, birthStartTime, birthEndTime)),
    )
    // Counted in pages, from 1; 0 is the first one too.
    const size = Number(input.maxResultCount ?? 10)
    return paged(found.map(rowOf), { skipCount: Math.max(0, Number(input.skipCount ?? 1) - 1) * size, maxResultCount: size })
  },
  GetEmployeeFriend(request) {
    const all = customersOf(request.world, guideOf(request).id)
    const memberCount = all.filter(({ id }) => id).length
    return { totalCount: all.length, memberCount, fanCount: all.length - memberCount }
  },
  GetMemberInfo(request) {
    const { input, world } = request
    if (input.customerId) return detailsOf(request, customersOf(world, guideOf(request).id).find(({ customerId }) => customerId === Number(input.customerId)) ?? refuse('客户不存在'))
    return detailsOf(request, memberAsked(request))
  },
  GetAllGrades: () => grades.map(({ gradeId, gradeName }) => ({ id: gradeId, gradeName })),
  GetAllTags: ({ input }) => tags({ automatic: input.IncludeAuto === 'true' }),
  /** What comes takes the place of all that was there. */
  AddMemberTags(request) {
    const { input, world } = request
    setTags(world, memberAsked(request), input.tagList.map(({ tagId }: { tagId: unknown }) => Number(tagId)))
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
    const { integral, purchases } = memberAsked(request)
    const rows = Array.from({ length: Math.min(purchases, 25) }, (_, index) => ({
      description: index % 4 === 3 ? '积分抵现' : '购物积分', createdAt: new Date(Date.now() - (index * 19 + 3) * 86_400_000).toISOString(), point: 50 + ((index * 37) % 200), type: index % 4 === 3 ? 2 : 1, isNeedSensitivity: false,
    }))
    const { totalCount: total, items: data } = paged(rows, request.input)
    return { total, totalPoint: integral, data }
  },
  GetMemberSvrEmployeeList(request) {
    const customer = memberAsked(request)
    const guide = employeeOf(request.world, customer.employeeId)
    const shop = request.world.shops.find(({ id }) => guide?.shopIds.includes(id))
    return [{ headimgUrl: '', svrEmployeeName: guide?.employeeName, svrShopName: shop?.shopName, svrShopCode: shop?.shopCode, svrEmployeeMobile: guide?.mobile, createdTime: customer.joined, isSvrEmployee: true }]
  },
})
