import { grades, members, tagGroups } from '../memberSystem/people'
import { dateOf, dayOf, momentOf } from '../world/clock'
import { Dice } from '../book/dice'
import { cardHoldersOf, spentAt, spentAtTills } from '../book/memberList'
import { branches } from '../world/branches'
import type { Sums } from '../book/sums'
import { discountOf, quotient, yuan } from '../book/ratios'
import { lastBought } from '../till/orders'
import type { Fields } from '../service'
import type { World } from '../world'
import type { Employee } from '../world/employees'

/** A guide's customer. Only members have an `id`. */
export interface Customer {
  id: number
  customerId: number
  name: string
  remark: string
  mobile: string
  cardCode: string
  /** 1 male, 2 female, 0 unknown. */
  sex: 0 | 1 | 2
  birth: { year: number; month: number; day: number }
  joined: string
  gradeId: number
  tagIds: number[]
  integral: number
  employeeId: number
  /** A birthday can be changed once. */
  birthChanged?: boolean
  spent: number
  purchases: number
  lastPurchase: string
  /** The shop of the last purchase, if it wasn't the guide's. */
  lastShopId?: number
  /** Pieces for each purchase, and the part of the list price that was paid. */
  pieces: number
  discount: number
  boughtCoat?: boolean
}

const surnames = [...'李王张刘陈杨黄赵周吴徐孙马朱胡郭何林罗梁']
const givenNames = [
  '雅琴',
  '小雨',
  '梦洁',
  '秀英',
  '丽娜',
  '思琪',
  '欣怡',
  '婷婷',
  '佳宁',
  '美霞',
  '子轩',
  '志强',
  '海燕',
  '晓梅',
  '玉兰',
  '诗涵',
  '雪',
  '静怡',
  '文静',
  '慧',
]
const day = 86_400_000
const ago = (days: number) => new Date(Date.now() - days * day).toISOString()
/** In how many days the customers have their birthdays. */
const daysToBirthday = [0, 1, 2, 3, 4, 5, 6, 8, 11, 15, 19, 24]
const owners = [1002, 1003, 1002, 1011, 1002, 1003, 1012]
const memberCount = 46
const fanCount = 18

function makeCustomer(index: number): Customer {
  const dice = new Dice(index, 20)
  const nearBirthday =
    index < daysToBirthday.length * 2 ? dateOf(dayOf(Date.now()) + daysToBirthday[Math.floor(index / 2)]) : undefined
  const isMember = index < memberCount
  const purchases = isMember ? 1 + dice.roll(24) : 0
  return {
    id: isMember ? 1001 + index : 0,
    customerId: 3001 + index,
    name: surnames[(index * 7) % 20] + givenNames[(index * 3 + Math.floor(index / 20)) % 20],
    remark: index % 5 ? '' : ['喜欢长款', '常带女儿来', '只在周末来'][index % 3],
    mobile: `1385710${String(1000 + index)}`,
    cardCode: isMember ? `VIP${10_001 + index}` : '',
    sex: index % 6 ? 2 : 1,
    birth: {
      year: 1972 + dice.roll(32),
      month: nearBirthday?.month ?? 1 + dice.roll(12),
      day: nearBirthday?.date ?? 1 + dice.roll(28),
    },
    joined: ago(0.1 + dice.oftenLittle(900)),
    gradeId: grades[dice.roll(3) ? 0 : 1].gradeId,
    tagIds: [[1], [2, 4], [], [3, 5], [6]][index % 5],
    integral: dice.roll(60) * 50,
    employeeId: index < daysToBirthday.length * 2 ? [1002, 1003][index % 2] : owners[index % owners.length],
    spent: Math.round(purchases * (180 + dice.roll(400)) * 100) / 100,
    purchases,
    lastPurchase: purchases ? ago(3 + dice.roll(200)) : '',
    pieces: 1.6,
    discount: 0.92,
  }
}

const spendingOf = (sums: Sums) => ({
  spent: yuan(sums.amount),
  purchases: sums.bills,
  pieces: quotient(sums.qty, sums.bills, 2),
  discount: sums.listAmount ? quotient(discountOf(sums), 1, 2) : 1,
})

/** Members from the tills, whom a guide of the shop serves too. Their data is stored only with the tills. */
function membersOfTills(world: World): Customer[] {
  const customersByMember = world.keep('guidesOfMembers', () => new Map<number, Customer>())
  return members(world).map((member) => {
    const [year, month, date] = member.birthDate!.split('-').map(Number)
    const customer =
      customersByMember.get(member.id) ??
      ({
        id: member.id,
        customerId: 2000 + member.id,
        remark: '',
        sex: 2,
        birth: { year, month, day: date },
        joined: member.registered ? new Date(member.registered.at).toISOString() : ago(200),
        employeeId: member.registered?.employeeId ?? (member.id === 3 ? 1003 : 1002),
        spent: 0,
        purchases: 0,
        lastPurchase: '',
        pieces: 0,
        discount: 1,
        name: '',
        mobile: '',
        cardCode: '',
        gradeId: 0,
        tagIds: [],
        integral: 0,
      } satisfies Customer)
    const lastOrder = lastBought(world, member.cardCode)
    Object.assign(customer, {
      ...spendingOf(spentAtTills(world, member.id)),
      lastPurchase: lastOrder?.billDate ?? (member.integral ? ago(12) : ''),
      lastShopId: lastOrder?.shopID,
      name: member.memberName,
      mobile: member.mobile,
      cardCode: member.cardCode,
      gradeId: member.gradeId,
      tagIds: member.tagIds,
      integral: member.integral,
    })
    customersByMember.set(member.id, customer)
    return customer
  })
}

/** The number of members who bought a coat last winter. Most of them are the manager's customers. */
const coatBuyers = 33
function coatBuyer(index: number): Customer {
  const customer = makeCustomer(index % memberCount)
  const number = memberCount + fanCount + index
  const farBirthday = dateOf(dayOf(Date.now()) + 60 + index * 5)
  return {
    ...customer,
    id: 1101 + index,
    customerId: 3001 + number,
    name: surnames[(index * 3 + 1) % 20] + givenNames[(index * 7 + 2 + Math.floor(index / 20)) % 20],
    remark: '',
    mobile: `1385720${String(1000 + index)}`,
    cardCode: `VIP${10_101 + index}`,
    birth: { year: customer.birth.year, month: farBirthday.month, day: farBirthday.date },
    joined: ago(400 + index),
    employeeId: index % 4 === 3 ? 1003 : 1002,
    boughtCoat: true,
  }
}
const otherCustomers = (world: World) =>
  world.keep('guidesCustomers', () => [
    ...Array.from({ length: memberCount + fanCount }, (_, index) => makeCustomer(index)),
    ...Array.from({ length: coatBuyers }, (_, index) => coatBuyer(index)),
  ])
/** Adds so many customers to a guide, for benchmarks. */
export const addCustomers = (world: World, employeeId: number, count: number) =>
  void otherCustomers(world).push(
    ...Array.from({ length: count }, (_, index) => ({
      ...coatBuyer(index),
      id: 100_001 + index,
      customerId: 200_001 + index,
      employeeId,
      boughtCoat: false,
    })),
  )
const customers = (world: World) => [...membersOfTills(world), ...otherCustomers(world)]
export const customersOf = (world: World, employeeId: number) =>
  customers(world).filter((customer) => customer.employeeId === employeeId)

const unserved = (world: World) => world.keep('unservedMembers', () => new Map<string, Customer>())
/** The customers whose pages a guide may see: the guide's own, and those opened from the list of the shop's members. */
export const knownTo = (world: World, employeeId: number) => [
  ...customersOf(world, employeeId),
  ...[...unserved(world).values()].filter((customer) => customer.employeeId === employeeId),
]
/**
 * A member by number. Most members of a shop have no guide yet. Every guide of the shop may open these members, but
 * they count for none of the guides.
 */
export function memberOf(world: World, { id: employeeId, shopIds }: Employee, id: number): Customer | undefined {
  const known = knownTo(world, employeeId).find((customer) => customer.id && customer.id === id)
  if (known || customers(world).some((customer) => customer.id === id)) return known
  const holder = branches(world)
    .filter((shop) => shopIds.includes(shop.id))
    .flatMap((shop) => cardHoldersOf(world, shop))
    .find(({ memberId }) => memberId === id)
  if (!holder) return
  const [year, month, date] = holder.birthDate.split('-').map(Number)
  const sums = spentAt(world, holder.shop)(id)
  const customer: Customer = {
    id,
    customerId: id,
    name: holder.memberName,
    remark: '',
    mobile: holder.mobile,
    cardCode: holder.cardCode,
    sex: 0,
    birth: { year, month, day: date },
    joined: holder.registerTime,
    gradeId: grades.find(({ gradeCode }) => gradeCode === holder.gradeCode)?.gradeId ?? 0,
    tagIds: [],
    integral: Math.floor(sums.amount / 100),
    employeeId,
    ...spendingOf(sums),
    lastPurchase: sums.bills ? holder.registerTime : '',
  }
  unserved(world).set(`${employeeId}/${id}`, customer)
  return customer
}

/** Automatic tags follow from purchases, so guides can't change them. */
export const tags = ({ automatic = false } = {}) =>
  tagGroups.map(({ tagGroupName, tags: all }) => ({
    tagGroupName,
    tagList: all.filter(({ tagTypeid }) => automatic || tagTypeid !== 2).map(({ id, tagName }) => ({ id, tagName })),
  }))

export function setTags(world: World, customer: Customer, tagIds: number[]) {
  customer.tagIds = tagIds
  const member = members(world).find(({ id }) => id === customer.id)
  if (member) member.tagIds = tagIds
}

/** Whether the next birthday is between two moments, also over the turn of the year. */
export function hasBirthday({ birth }: Customer, from: string, until: string) {
  const [first, last] = [from, until].map((text) => new Date(momentOf(text)))
  return [first.getFullYear(), first.getFullYear() + 1, first.getFullYear() - 1].some((year) => {
    // A moment of that day by the retailer's clock, eight hours ahead.
    const noon = Date.UTC(year, birth.month - 1, birth.day, 4)
    return noon >= first.getTime() && noon <= last.getTime()
  })
}

export const rowOf = ({ id, customerId, name, remark, cardCode, mobile, birth }: Customer) => ({
  id,
  customerId,
  memberName: name,
  remark,
  portraitUrl: '',
  cardCode,
  moblie: mobile,
  birthMonth: birth.month,
  birthDay: birth.day,
})
export const openIdOf = ({ customerId }: Customer) => `o${customerId}`
/** Followers of the chain who are not members yet. */
export function fansAsked(world: World, guideId: number, asked: Fields) {
  const { sex = [], subscribeTimeBegin, subscribeTimeEnd, subscribeTime, adAreaLevel2, adAreaLevel3 } = asked
  const searchTxt = String(asked.searchTxt ?? '')
  // All followers live in one city, so filters for other areas find none.
  if ((adAreaLevel2 && adAreaLevel2 !== '浙江省') || (adAreaLevel3 && adAreaLevel3 !== '杭州市')) return []
  const isCalled = ({ name, mobile }: Customer) => [name, mobile].some((text) => text.includes(searchTxt))
  const joinedThen = ({ joined }: Customer) =>
    (!subscribeTimeBegin || joined >= subscribeTimeBegin) &&
    [subscribeTime, subscribeTimeEnd].every((until) => !until || joined <= until)
  return customersOf(world, guideId).filter(
    (fan) => !fan.id && isCalled(fan) && (!sex.length || sex.includes(fan.sex)) && joinedThen(fan),
  )
}
export const fanOf = (fan: Customer) => ({
  id: fan.customerId,
  memberId: 0,
  nickName: fan.name,
  headimgUrl: '',
  remark: fan.remark,
  externalUserid: '',
})
