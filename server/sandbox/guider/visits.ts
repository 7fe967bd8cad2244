import { dayOf, dayText } from '../world/clock'
import { refuse, type Request } from '../service'
import type { World } from '../world'
import { customersOf, type Customer } from './customers'
import { guideOf } from './guides'

/** A customer whom a guide has to call, with the result. */
export interface Visit {
  recordId: number
  customer: Customer
  modeId: number
  resultId: number
  remark: string
  date: string
}
export interface Task {
  taskId: number
  employeeId: number
  taskName: string
  /** 1 open, 2 ended, 3 void. */
  status: 1 | 2 | 3
  from: number
  until: number
  visits: Visit[]
}

const results = ['', '已访拒绝', '已访不感兴趣', '已访受欢迎']
const day = 86_400_000
const plans = [
  ['新年上新邀约', 1, -5, 9, 0],
  ['生日客户关怀', 1, -2, 20, 4],
  ['双十一老客回访', 2, -50, -36, 9],
  ['换季保养提醒', 3, -90, -60, 2],
] as const

const tasksByGuide = (world: World) => world.keep('visitTasks', () => new Map<number, Task[]>())
export function tasksOf(world: World, employeeId: number): Task[] {
  const makeTask = (plan: (typeof plans)[number], place: number): Task => {
    const [taskName, status, from, until, doneCount] = plan
    const customersToCall = customersOf(world, employeeId)
      .filter(({ id }) => id)
      .slice(place * 3, place * 3 + 8)
    const taskId = employeeId * 10 + place
    const visits = customersToCall.map((customer, index): Visit => {
      const isDone = index < doneCount
      return {
        recordId: taskId * 100 + index,
        customer,
        modeId: isDone ? 1 + (index % 3) : 0,
        resultId: isDone ? 3 - (index % 3) : 0,
        remark: isDone && index % 2 ? '周末会来店里看看' : '',
        date: isDone ? new Date(Date.now() + (from + 1) * day).toISOString() : '',
      }
    })
    return {
      taskId,
      employeeId,
      taskName,
      status,
      from: Date.now() + from * day,
      until: Date.now() + until * day,
      visits,
    }
  }
  if (!tasksByGuide(world).has(employeeId)) tasksByGuide(world).set(employeeId, plans.map(makeTask))
  return tasksByGuide(world).get(employeeId)!
}

const dateOf = (at: number) => dayText(dayOf(at))
export function taskRow({ taskId, taskName, from, until, visits }: Task) {
  const doneVisits = visits.filter(({ resultId }) => resultId)
  const share = (part: number) => (visits.length ? part / visits.length : 0)
  return {
    taskId,
    taskName,
    date: `${dateOf(from)} 至 ${dateOf(until)}`,
    preTotalNum: visits.length,
    actualPredictNum: visits.length,
    totalNum: doneVisits.length,
    totalRate: share(doneVisits.length),
    successRate: share(doneVisits.filter(({ resultId }) => resultId === 3).length),
  }
}

export function visitAsked(request: Request, recordId: unknown) {
  const visits = tasksOf(request.world, guideOf(request).id).flatMap((task) => task.visits)
  return visits.find((visit) => visit.recordId === Number(recordId)) ?? refuse('回访记录不存在')
}

export const visitsOf = (request: Request, memberId: unknown) =>
  tasksOf(request.world, guideOf(request).id).flatMap(({ taskName, visits }) =>
    visits
      .filter(({ customer, resultId }) => resultId && customer.id === Number(memberId))
      .map(({ date, resultId, modeId, remark }) => ({
        resturnvisitDate: date,
        resultId,
        resultValue: results[resultId],
        taskName,
        svrEmployeeName: guideOf(request).employeeName,
        modeId,
        remark,
      })),
  )
