import type { Fields } from '../service'
import type { World } from '../world'
import { members } from './people'
import { isWithin, shopName, type Usage } from './writeOffs'

/** The code of a prize, or of a registration for an activity. */
interface ActivityCode {
  luckCode: string
  activeType: number
  activeName: string
  prizeName: string
  memberName: string
  until: number
  /** The only shop that accepts it. */
  shopId?: number
  usage?: Usage
}

const day = 86_400_000
const activities: [type: number, letters: string, name: string, prize: string][] = [
  [10, 'YY', '门店试衣预约', '到店礼一份'],
  [1, 'CQ', '限量球鞋预约抽签', '购买资格'],
  [2, 'BM', '冬日穿搭沙龙', '沙龙入场'],
  [3, 'FL', '会员生日福利', '帆布袋'],
  [4, 'ZP', '双旦大转盘', '羊毛围巾'],
  [5, 'GG', '新年刮刮卡', '20 元现金券'],
  [6, 'LH', '周末老虎机', '保温杯'],
  [7, 'ND', '盲盒扭蛋', '钥匙扣'],
]

/** For each activity two valid codes, an expired one, and one that only 解放路店 accepts. */
export const activityCodes = (world: World) =>
  world.keep('activityCodes', () =>
    activities.flatMap(([activeType, letters, activeName, prizeName]) =>
      [20, 20, -1, 20].map((days, index): ActivityCode => ({
        luckCode: `${letters}${1001 + index}`,
        activeType,
        activeName,
        prizeName,
        memberName: members(world)[index % 3].memberName,
        until: Date.now() + days * day,
        ...(index === 3 && { shopId: 12 }),
      })),
    ),
  )

function checkCode(world: World, { luckCode, activeType }: Fields, shopId: number) {
  const code = activityCodes(world).find((one) => one.luckCode === String(luckCode).toUpperCase())
  if (!code) return { fault: `核销码 ${String(luckCode)} 不存在` }
  const faults = {
    [`这是“${code.activeName}”的核销码，请换一个活动类型`]: code.activeType !== Number(activeType),
    [`核销码 ${code.luckCode} 已核销`]: !!code.usage,
    [`核销码 ${code.luckCode} 已过期`]: code.until < Date.now(),
    [`请到${shopName(world, code.shopId ?? 0)}核销`]: !!code.shopId && code.shopId !== shopId,
  }
  return { code, fault: Object.entries(faults).find(([, isSo]) => isSo)?.[0] }
}

const codeRecord = (world: World, { luckCode, activeName, prizeName, memberName, until, usage }: ActivityCode) => ({
  headerPic: '',
  memberName,
  luckCode,
  activeName,
  prizeName,
  effectiveEnd: new Date(until).toISOString(),
  // The status of the activity, which is running.
  status: 1,
  luckTime: usage?.time ?? '',
  name: usage ? shopName(world, usage.shopId) : '',
})

/** Whether this shop accepts the code, and what it is for. The details of another activity's code stay hidden. */
export function lookUpCode(world: World, input: Fields, shopId: number) {
  const { code, fault } = checkCode(world, input, shopId)
  return {
    code: fault ? 1 : 0,
    msg: fault ?? '',
    resultInfo: code && code.activeType === Number(input.activeType) ? codeRecord(world, code) : null,
  }
}

export function writeOffCode(world: World, input: Fields, by: Omit<Usage, 'time'>) {
  const { code, fault } = checkCode(world, input, by.shopId)
  if (fault || !code) return { code: 1, msg: fault }
  code.usage = { ...by, time: new Date().toISOString() }
  return { code: 0, msg: '' }
}

/** The codes that were written off in a period, the latest first. */
export function codeRecords(
  world: World,
  { activeType, startTime, endTime }: Fields,
  isAsked: (usage: Usage) => boolean,
) {
  const found = activityCodes(world).filter(
    (code) =>
      code.usage &&
      code.activeType === Number(activeType) &&
      isAsked(code.usage) &&
      isWithin(code.usage.time, startTime, endTime),
  )
  return found
    .sort((one, other) => other.usage!.time.localeCompare(one.usage!.time))
    .map((code) => codeRecord(world, code))
}
