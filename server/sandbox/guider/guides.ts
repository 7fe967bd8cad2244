import type { GuideRecord } from '@/store/kept'
import { Refusal, refuse, type Request } from '../service'
import type { World } from '../world'
import { employees, type Employee } from '../world/employees'

/** The rights of a guide, in the groups of the service. */
const tree = {
  guider: [
    'guider_index',
    'guider_order',
    'guider_card',
    'guider_activity',
    'guider_performance',
    'guider_marketing',
    'guider_storytelling',
    'guider_group',
    'guider_task',
    'guider_earnings',
    'mypoints',
    'guider_mygroup',
    'guider_analysisConsumption',
    'guider_codeScanningVerification',
    'guider_promotionalCodeVerification',
    'guider_booking',
    'guider_WechatMoments',
  ],
  guider_member: ['guider_memberInfo_update', 'guider_qyFriend', 'guider_preSaleDeposit'],
  guider_ranking: [
    'guider_memberList',
    'guider_region',
    'guider_organization',
    'guider_national',
    'guider_ourStatistics',
    'guider_mostAttractive',
    'guider_championsLeague',
  ],
  guider_performances: [
    'performance_fans',
    'performance_member',
    'performance_odd',
    'performance_volume',
    'performance_stockSoldOut',
  ],
}
export const modules = () =>
  Object.entries(tree).map(([moduleCode, below]) => ({
    moduleCode,
    childNodes: below.map((code) => ({ moduleCode: code, childNodes: [] })),
  }))

const managerId = 1002
/** Employees of the office have no shop, so they are no guides. */
const isGuide = ({ shopIds }: Employee) => shopIds.length > 0
export const mayWork = isGuide

export const employeeOf = (world: World, id: number) =>
  employees(world).find((employee) => employee.id === id && employee.status)

/** A guide as the guides' service answers it, with the address of the sandbox's own mall. */
export function recordOf(
  world: World,
  { id, employeeCode, employeeName, shopIds }: Employee,
  origin: string,
): GuideRecord {
  const shops = world.shops.filter((shop) => shopIds.includes(shop.id))
  return {
    id: 9000 + id,
    groupId: world.group.groupId,
    ouId: world.group.ouId,
    userId: employeeCode,
    employeeId: id,
    employeeOuId: world.group.ouId,
    isManager: id === managerId,
    wxName: employeeName,
    wxAvatar: '',
    shopIdList: shops.map((shop) => shop.id),
    shopCodes: shops.map((shop) => `${shop.shopCode},`).join(''),
    storeCode: '390',
    mallUrl: `${origin}/mall`,
    externalCrmSystemCode: '',
    workModel: 0,
  }
}

interface Issued {
  employeeId: number
  expires: number
}
const issuedTokens = (world: World) => world.keep('guideTokens', () => new Map<string, Issued>())

/** A guide's token contains the guide's record. It is valid for a working day. */
export function issue(world: World, record: GuideRecord) {
  const token = Buffer.from(
    JSON.stringify({ ...record, issued: `${Date.now()}/${issuedTokens(world).size}` }),
  ).toString('base64')
  issuedTokens(world).set(token, { employeeId: record.employeeId, expires: Date.now() + 12 * 3_600_000 })
  return token
}
/** Ends every token at once, as a restart of the service would. */
export const endGuideTokens = (world: World) => issuedTokens(world).clear()

export function guideIn(world: World, headers: Headers): Employee | undefined {
  for (const name of ['miniauthorization', 'authorization']) {
    const found = issuedTokens(world).get(headers.get(name) ?? '')
    if (found && found.expires > Date.now()) return employeeOf(world, found.employeeId)
  }
}

/** The guide who makes the request, found by the token. */
export function guideOf({ world, headers }: Pick<Request, 'world' | 'headers'>): Employee {
  const guide = guideIn(world, headers)
  if (!guide) throw new Refusal('导购登录已过期', 401)
  return guide
}

/**
 * The employee who writes something off: a guide, found by the token, or the cashier of a till, whose request only
 * names the cashier. The cashier must work for this chain, with the same number and code.
 */
export function employeeWritingOff(request: Pick<Request, 'world' | 'headers'>): Employee {
  const { world, headers } = request
  const claimedCashier = cashierIn(headers.get('authorization'))
  if (!claimedCashier) return guideOf(request)
  const cashier =
    claimedCashier.groupId === world.group.groupId && claimedCashier.employeeOuId === world.group.ouId
      ? employeeOf(world, Number(claimedCashier.employeeId))
      : undefined
  return cashier && cashier.employeeCode === claimedCashier.userId
    ? cashier
    : refuse('收银员身份无效，请重新登录收银台')
}

/** A cashier's token contains only these fields. Other tokens are a guide's. */
function cashierIn(token: string | null): Partial<GuideRecord> | undefined {
  try {
    const record = JSON.parse(Buffer.from(token ?? '', 'base64').toString()) as object
    return 'issued' in record ? undefined : record
  } catch {
    return undefined
  }
}
