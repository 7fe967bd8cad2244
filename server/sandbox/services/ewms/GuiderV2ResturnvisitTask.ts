import { rowOf } from '../../guider/customers'
import { guideOf } from '../../guider/guides'
import { taskRow, tasksOf, visitAsked, visitsOf } from '../../guider/visits'
import { paged, refuse, service } from '../../service'

export default service(['guider'], {
  GetTaskHomes(request) {
    const { input, world } = request
    const tasks = tasksOf(world, guideOf(request).id).filter(
      ({ status, taskName }) =>
        (!input.status || status === Number(input.status)) && taskName.includes(input.taskName ?? ''),
    )
    return paged(tasks.map(taskRow), input)
  },
  GetTaskMembers(request) {
    const { input, world } = request
    const task =
      tasksOf(world, guideOf(request).id).find(({ taskId }) => taskId === Number(input.taskId)) ?? refuse('任务不存在')
    const visits = task.visits.filter(({ customer }) => customer.name.includes(input.quickName ?? ''))
    return paged(
      visits.map(({ customer, recordId, resultId, modeId }) => ({
        ...rowOf(customer),
        memberId: customer.id,
        recordId,
        resultId,
        modeId,
      })),
      input,
    )
  },
  GetMemberResturnvisits: (request) => paged(visitsOf(request, request.input.memberId), request.input),
  GetResturnvisitCord(request) {
    const { modeId, resultId, remark } = visitAsked(request, request.input.recordId)
    return { modeId, resultId, remark }
  },
  CreateResturnvisitCord(request) {
    const { modeId, resultId, remark, recordId } = request.input
    if (!modeId || !resultId) refuse('选择回访方式和回访结果')
    Object.assign(visitAsked(request, recordId), {
      modeId: Number(modeId),
      resultId: Number(resultId),
      remark: String(remark ?? ''),
      date: new Date().toISOString(),
    })
    return true
  },
})
