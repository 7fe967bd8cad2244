import { dateOf } from '../world/clock'
import { grades } from '../memberSystem/people'
import type { Customer } from './customers'

/** A group of customers with something in common. */
export interface Segment {
  id: number
  name: string
  has: (customer: Customer) => boolean
}
const segments = (...parts: [name: string, has: Segment['has']][]): Segment[] =>
  parts.map(([name, has], index) => ({ id: index + 1, name, has }))

const daysSince = (time: string) => (time ? (Date.now() - Date.parse(time)) / 86_400_000 : Infinity)
const ageOf = ({ birth }: Customer) => dateOf().year - birth.year
const priceOf = ({ spent, purchases }: Customer) => (purchases ? spent / purchases : 0)
/** What a customer buys most, calculated from the customer's number. */
const favours = (place: number, of: number) => (customer: Customer) =>
  customer.purchases > 0 && customer.customerId % of === place

/** The reports of the members' analysis, by the numbers in requests. */
export const reports: Record<number, Segment[]> = {
  1: segments(
    ['活跃', ({ lastPurchase }) => daysSince(lastPurchase) <= 60],
    ['沉默', ({ lastPurchase }) => daysSince(lastPurchase) > 60 && daysSince(lastPurchase) <= 120],
    ['流失', ({ lastPurchase }) => daysSince(lastPurchase) > 120],
  ),
  2: segments(
    ['入会不满一年', ({ joined }) => daysSince(joined) < 365],
    ['一年以上', ({ joined }) => daysSince(joined) >= 365],
  ),
  3: segments(['男', ({ sex }) => sex === 1], ['女', ({ sex }) => sex === 2], ['未定义', ({ sex }) => !sex]),
  4: segments(
    ['30岁以下', (customer) => ageOf(customer) < 30],
    ['30-39岁', (customer) => ageOf(customer) >= 30 && ageOf(customer) < 40],
    ['40-49岁', (customer) => ageOf(customer) >= 40 && ageOf(customer) < 50],
    ['50岁以上', (customer) => ageOf(customer) >= 50],
  ),
  5: segments(
    ...grades.map(({ gradeId, gradeName }): [string, Segment['has']] => [
      gradeName,
      (customer) => customer.gradeId === gradeId,
    ]),
  ),
  6: segments(
    ...Array.from({ length: 12 }, (_, month): [string, Segment['has']] => [
      `${month + 1}月`,
      ({ birth }) => birth.month === month + 1,
    ]),
  ),
  7: segments(
    ['200元以下', (customer) => priceOf(customer) < 200],
    ['200-400元', (customer) => priceOf(customer) >= 200 && priceOf(customer) < 400],
    ['400元以上', (customer) => priceOf(customer) >= 400],
  ),
  8: segments(
    ...['外套', '针织', '裤装', '配饰'].map((name, place): [string, Segment['has']] => [name, favours(place, 4)]),
  ),
  9: segments(...['素然', '青禾', '北野'].map((name, place): [string, Segment['has']] => [name, favours(place, 3)])),
}

/** The groups of customers, by their classes. A new class is empty. */
const nobody = () => false
export const groupClasses = [
  {
    mbclassName: '购买习惯',
    groups: [
      [11, '去年冬装老客', '去年冬天买过大衣，新款到店先告诉她们', ({ boughtCoat }) => !!boughtCoat],
      [12, '常来的客人', '买过十次以上', ({ id, purchases }) => !!id && purchases >= 10],
    ],
  },
  {
    mbclassName: '等级',
    groups: [
      [21, '金卡会员', '', ({ id, gradeId }) => !!id && gradeId === 2],
      [22, '待跟进', '暂时没有人', nobody],
    ],
  },
  { mbclassName: '新建分类', groups: [] },
] satisfies { mbclassName: string; groups: [id: number, name: string, remark: string, has: Segment['has']][] }[]
export const groupOf = (id: unknown) =>
  groupClasses.flatMap(({ groups }) => groups).find(([groupId]) => groupId === Number(id))?.[3] ?? nobody
