import { shopsAsked } from '../book/requestedShops'
import { cardHoldersOf, spentAt, spentAtTills, type CardHolder } from '../book/memberList'
import { yuan } from '../book/ratios'
import type { Fields } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import { grades, members } from './people'
import { momentOf } from '../world/clock'

const matchesText = (text: unknown, ...values: string[]) =>
  !text || values.some((value) => value.includes(String(text)))
const within = (value: number, from: unknown, to: unknown) =>
  (from === '' || from === undefined || value >= Number(from)) && (to === '' || to === undefined || value <= Number(to))
const codes = (value: unknown) => [value ?? []].flat().map(String)

/** The members of the shops that the user may see, with their purchases there. */
export function searchMembers(world: World, input: Fields, user: Account) {
  const shops = shopsAsked({
    world,
    user,
    input: { ouIds: input.ouId, shopIds: input.shopId, customerId: input.customerId },
  })
  const wantedGrades = codes(input.gradeCodeList)
  const [registeredFrom, registeredUntil] = [input.regStartDt, input.regEndDt].map((date) =>
    date ? momentOf(date) : undefined,
  )
  const [bornFrom, bornUntil] = [input.birthStartDt, input.birthEndDt].map((date) =>
    date ? new Date(momentOf(date) + 8 * 3_600_000).toISOString().slice(5, 10) : '',
  )
  const isBorn = (birthDate: string) => {
    const date = birthDate.slice(5)
    if (!bornFrom) return true
    return bornFrom <= bornUntil ? date >= bornFrom && date <= bornUntil : date >= bornFrom || date <= bornUntil
  }
  const withFigures = (one: CardHolder) => {
    const tillMember = members(world).find(({ id }) => id === one.memberId)
    const { amount, bills } = tillMember ? spentAtTills(world, tillMember.id) : spendingIn(one.shop)(one.memberId)
    return {
      ...one,
      payAmount: yuan(amount),
      billCount: bills,
      integral: tillMember?.integral ?? Math.max(0, Math.floor(amount / 100)),
    }
  }
  const spendingByShop = new Map<number, ReturnType<typeof spentAt>>()
  const spendingIn = (shop: CardHolder['shop']) =>
    spendingByShop.get(shop.id) ?? spendingByShop.set(shop.id, spentAt(world, shop)).get(shop.id)!
  const isWithin = (one: CardHolder) => {
    const { payAmount, billCount, integral } = withFigures(one)
    return (
      within(payAmount, input.payAmountStart, input.payAmountEnd) &&
      within(billCount, input.billCountStart, input.billCountEnd) &&
      within(integral, input.integralStart, input.integralEnd)
    )
  }
  // There are a hundred thousand members, so purchases are only added up for filters that need them.
  const hasRange = ['payAmount', 'billCount', 'integral'].some((name) => input[`${name}Start`] || input[`${name}End`])
  const found = shops
    .flatMap((shop) => cardHoldersOf(world, shop))
    .filter((one) => {
      const registered = registeredFrom || registeredUntil ? Date.parse(one.registerTime) : 0
      return (
        matchesText(input.moboileOrCard, one.mobile, one.cardCode) &&
        matchesText(input.memberName, one.memberName) &&
        (!wantedGrades.length || wantedGrades.includes(one.gradeCode)) &&
        isBorn(one.birthDate) &&
        registered >= (registeredFrom ?? 0) &&
        registered <= (registeredUntil ?? Infinity) &&
        (!hasRange || isWithin(one))
      )
    })
  found.sort((one, other) => (one.registerTime < other.registerTime ? 1 : -1))
  const skip = Number(input.skipCount) || 0
  return {
    totalCount: found.length,
    data: found
      .slice(skip, skip + (Number(input.maxResultCount) || 10))
      .map(withFigures)
      .map(({ shop, gradeCode, ...one }) => ({
        ...one,
        gradeName: grades.find((grade) => grade.gradeCode === gradeCode)?.gradeName ?? '',
        shopName: shop.shopName,
      })),
  }
}
