import { mustHaveMenu } from '../engine/menus'
import { paged, refuse, type Method, type Request } from '../service'

const day = 86_400_000
const daysFromNow = (days: number) => new Date(Date.now() + days * day).toISOString()
const events = () => [
  {
    id: 1,
    tacticId: 11,
    tacticTypeId: 1,
    tacticTypeName: '佣金活动',
    activityName: '新春门店销售冲刺',
    activityDescription: '活动期间销售额达标的组织，店员佣金上浮 0.5%。',
    effectiveStart: daysFromNow(7),
    effectiveEnd: daysFromNow(37),
    signUpEffectiveEnd: daysFromNow(5),
  },
  {
    id: 2,
    tacticId: 12,
    tacticTypeId: 2,
    tacticTypeName: '激励活动',
    activityName: '会员服务月',
    activityDescription: '会员消费双倍积分，由总部承担。',
    effectiveStart: daysFromNow(14),
    effectiveEnd: daysFromNow(44),
    signUpEffectiveEnd: '3000-01-01T00:00:00',
  },
  {
    id: 3,
    tacticId: 13,
    tacticTypeId: 2,
    tacticTypeName: '激励活动',
    activityName: '秋季陈列评比',
    activityDescription: '已经结束报名。',
    effectiveStart: daysFromNow(-40),
    effectiveEnd: daysFromNow(-10),
    signUpEffectiveEnd: daysFromNow(-45),
  },
]
/** The registrations for events. */
const signUps = ({ world }: Pick<Request, 'world'>) => world.keep('signedUp', () => new Set<string>())
const shownEvents = (request: Request) => {
  mustHaveMenu(request, 'eventsPlaza')
  const ouId = Number(request.input.ouId) || request.world.group.ouId
  return events().map((event) => ({ ...event, ouId, isSignUp: signUps(request).has(`${ouId}/${event.id}`) }))
}
const find = (request: Request) =>
  shownEvents(request).find(({ id }) => id === Number(request.input.id)) ?? refuse('活动不存在或已结束')

export const eventCalls: Record<string, Method> = {
  GetAll: (request) => paged(shownEvents(request), request.input),
  GetSquareActivityById: find,
  SignUp(request) {
    const { id, ouId, signUpEffectiveEnd } = find(request)
    if (Date.parse(signUpEffectiveEnd) < Date.now()) return false
    signUps(request).add(`${ouId}/${id}`)
    return true
  },
}
