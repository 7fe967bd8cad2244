import { mustFind } from '../engine/menus'
import { paged, refuse, type Method, type Request } from '../service'

const day = 86_400_000
const at = (days: number) => new Date(Date.now() + days * day).toISOString()
const events = () => [
  {
    id: 1,
    tacticId: 11,
    tacticTypeId: 1,
    tacticTypeName: '佣金活动',
    activityName: '新春门店销售冲刺',
    activityDescription: '活动期间销售额达标的组织，店员佣金上浮 0.5%。',
    effectiveStart: at(7),
    effectiveEnd: at(37),
    signUpEffectiveEnd: at(5),
  },
  {
    id: 2,
    tacticId: 12,
    tacticTypeId: 2,
    tacticTypeName: '激励活动',
    activityName: '会员服务月',
    activityDescription: '会员消费双倍积分，由总部承担。',
    effectiveStart: at(14),
    effectiveEnd: at(44),
    signUpEffectiveEnd: '3000-01-01T00:00:00',
  },
  {
    id: 3,
    tacticId: 13,
    tacticTypeId: 2,
    tacticTypeName: '激励活动',
    activityName: '秋季陈列评比',
    activityDescription: '已经结束报名。',
    effectiveStart: at(-40),
    effectiveEnd: at(-10),
    signUpEffectiveEnd: at(-45),
  },
]
/** The registrations for events. */
const signed = ({ world }: Pick<Request, 'world'>) => world.keep('signedUp', () => new Set<string>())
const shown = (request: Request) => {
  mustFind(request, 'eventsPlaza')
  const ouId = Number(request.input.ouId) || request.world.group.ouId
  return events().map((event) => ({ ...event, ouId, isSignUp: signed(request).has(`${ouId}/${event.id}`) }))
}
const find = (request: Request) =>
  shown(request).find(({ id }) => id === Number(request.input.id)) ?? refuse('活动不存在或已结束')

export const eventCalls: Record<string, Method> = {
  GetAll: (request) => paged(shown(request), request.input),
  GetSquareActivityById: find,
  SignUp(request) {
    const { id, ouId, signUpEffectiveEnd } = find(request)
    if (Date.parse(signUpEffectiveEnd) < Date.now()) return false
    signed(request).add(`${ouId}/${id}`)
    return true
  },
}
