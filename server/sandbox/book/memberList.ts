// Answers 会员明细. Other lists of members read from here.
import { members } from '../memberSystem/people'
import { paged, type Request } from '../service'
import type { World } from '../world'
import { shopsAsked, spanAsked } from './requestedShops'
import { dayAt, dayOf, startOf } from '../world/clock'
import { Dice } from './dice'
import { registeredIn } from './members'
import { joined, memberId } from './sales'
import { firstBookDay, branches, type Branch } from '../world/branches'
import { days, elapsedDays } from './spans'
import { Sums, sumsBy } from './sums'
import { yuan } from './ratios'

/** A member of the chain. */
export interface CardHolder {
  memberId: number
  cardCode: string
  memberName: string
  mobile: string
  /** The days of birth, and of joining the chain. */
  birthDate: string
  registerTime: string
  gradeCode: string
  shop: Branch
}

const surnames = [...'陈林黄张李王吴刘蔡杨许郑谢郭洪曾邱廖赖周']
const givenNames = [
  '佳怡',
  '雨晴',
  '子涵',
  '思远',
  '晓彤',
  '文杰',
  '欣然',
  '志豪',
  '美玲',
  '建国',
  '若曦',
  '静',
  '海燕',
]
/** Buyers may have become members up to this many days before the book begins. */
const daysBeforeBook = 401
const twoDigits = (number: number) => String(number).padStart(2, '0')

function makeCardHolder(shop: Branch, day: number, number: number): CardHolder {
  const id = memberId(shop, day, number)
  const dice = new Dice(id, 5)
  return {
    memberId: id,
    cardCode: `VIP${id}`,
    memberName: surnames[dice.roll(surnames.length)] + givenNames[dice.roll(givenNames.length)],
    mobile: `13${String(id).padStart(9, '0').slice(-9)}`,
    birthDate: `${1965 + dice.roll(40)}-${twoDigits(1 + dice.roll(12))}-${twoDigits(1 + dice.roll(28))}`,
    registerTime: new Date(startOf(day) + 43_200_000).toISOString(),
    gradeCode: dice.roll(4) ? 'SILVER' : 'GOLD',
    shop,
  }
}

/** The members of the tills. They belong to the first shop, or to the one that has registered them. */
const membersOfTills = (world: World): CardHolder[] =>
  members(world).map(({ id, cardCode, memberName, mobile, birthDate, gradeCode, registered }) => ({
    memberId: id,
    cardCode,
    memberName,
    mobile,
    birthDate: birthDate ?? '',
    gradeCode: gradeCode ?? '',
    registerTime: new Date(registered?.at ?? Date.now() - 200 * 86_400_000).toISOString(),
    shop: branches(world).find((shop) => shop.id === registered?.shopId) ?? branches(world)[0],
  }))

/** Found by the member's number, which contains the shop and the day of joining. */
export function cardHolder(world: World, id: number) {
  const shop = branches(world).find((one) => one.id === Math.floor(id / 1_000_000))
  return shop
    ? makeCardHolder(shop, Math.floor(id / 10) % 100_000, id % 10)
    : membersOfTills(world).find((one) => one.memberId === id)
}

/** The chain has had members since this day, even if the book begins later. */
const firstMembers = dayAt(2022, 11, 26)

/** The days up to yesterday on which members have joined. Today's new members are only known from their purchases. */
function joinDays() {
  const first = Math.min(firstMembers, firstBookDay() - daysBeforeBook)
  return Array.from({ length: dayOf(Date.now()) - first }, (_, index) => first + index)
}
export const totalJoined = (shop: Branch) => joinDays().reduce((sum, day) => sum + joined(shop, day), 0)

/** All members of a shop. */
export function cardHoldersOf(world: World, shop: Branch) {
  const today = dayOf(Date.now())
  const cachedHolders = world.keep('cardHolders', () => new Map<string, CardHolder[]>())
  const key = `${shop.id}/${today}`
  const holders =
    cachedHolders.get(key) ??
    joinDays().flatMap((day) =>
      Array.from({ length: joined(shop, day) }, (_one, number) => makeCardHolder(shop, day, number + 1)),
    )
  cachedHolders.set(key, holders)
  return [...membersOfTills(world).filter((one) => one.shop.id === shop.id), ...holders]
}

const noSales = new Sums()
/** What members have spent at a shop since the book begins. Past days are added up once. */
export function spentAt(world: World, shop: Branch) {
  const today = dayOf(Date.now())
  const cachedSums = world.keep('spentByMembers', () => new Map<string, Map<number, Sums>>())
  const key = `${shop.id}/${today}`
  const byMember = (first: number, last: number) =>
    sumsBy(world, { shops: [shop], ...days(first, last) }, (sale) => sale.memberId || undefined)
  const pastSums = cachedSums.get(key) ?? byMember(firstBookDay(), today - 1)
  cachedSums.set(key, pastSums)
  const todaysSums = byMember(today, today)
  return (id: number) => new Sums().plus(pastSums.get(id) ?? noSales).plus(todaysSums.get(id) ?? noSales)
}

/** What a member of the tills has spent in all shops with tills. */
export function spentAtTills(world: World, id: number) {
  return branches(world)
    .filter(({ id }) => world.shops.some((shop) => shop.id === id))
    .map((shop) => spentAt(world, shop)(id))
    .reduce((sum, own) => sum.plus(own))
}

/** The members behind a period's figures: buyers, and new members without a purchase. */
export function membersOfPeriod(request: Request) {
  const span = spanAsked(request.input, 'dateTimeStart', 'dateTimeEnd')
  const shops = shopsAsked(request)
  const today = dayOf(Date.now())
  const sums = sumsBy(request.world, { shops, ...span }, (sale) => sale.memberId || undefined)
  const joiners = new Set([
    ...registeredIn(request.world, shops, span).map(({ id }) => id),
    ...shops.flatMap((shop) =>
      elapsedDays(span)
        .filter((day) => day < today)
        .flatMap((day) => Array.from({ length: joined(shop, day) }, (_, number) => memberId(shop, day, number + 1))),
    ),
  ])
  const rows = [...new Set([...sums.keys(), ...joiners])]
    .map((id) => ({ id, own: sums.get(id) ?? new Sums() }))
    .sort((one, other) => other.own.amount - one.own.amount)
  const { items, totalCount } = paged(rows, request.input)
  return {
    totalCount,
    items: items.flatMap(({ id, own: memberSums }) => {
      const holder = cardHolder(request.world, id)
      return holder
        ? [
            {
              memberId: id,
              memberName: holder.memberName,
              cardCode: holder.cardCode,
              shopName: holder.shop.shopName,
              isNew: joiners.has(id) || memberSums.newMembers > 0,
              payamount: yuan(memberSums.amount),
              billCount: memberSums.bills,
            },
          ]
        : []
    }),
  }
}
