import {
  audit,
  auditRows,
  finalAudit,
  isDone,
  isScoredBy,
  progressOf,
  scheduleOf,
  score,
  withdrawAudit,
} from '../../styleSelection/audits'
import {
  buyers,
  compositeScore,
  headOf,
  inDays,
  hasAllStyles,
  isOver,
  planOf,
  styleOf,
  stylesOf,
  taskOf,
  tasksAsked,
  type Style,
} from '../../styleSelection/plan'
import { rowsOf } from '../../engine/lines'
import { next } from '../../engine/bills'
import { anyCase, refuse, service, type Fields, type Request } from '../../service'

const withCount = <Row>(data: Row[]) => ({ data, count: data.length })

/** The fields that a buyer has written for a style. Its pictures are kept with it. */
function styleFieldsOf({ input, world }: Request, id: number): Partial<Style> {
  if (!String(input.designNo ?? '').trim()) refuse('请输入设计号')
  if (planOf(world).styles.some((other) => other.id !== id && other.designNo === input.designNo))
    refuse(`设计号 ${input.designNo} 已存在`)
  const ids = (input.tagIdList ?? []) as number[]
  if (!ids.length) refuse('请选择商品标签')
  const pictures = (input.pictureUrl ?? []) as Fields[]
  return {
    ...Object.fromEntries(
      ['designNo', 'skcName', 'colorId', 'colorName', 'remark', 'isPublished'].map((field) => [field, input[field]]),
    ),
    ptagList: ids.map((ptagId, index) => ({ ptagId, ptagName: input.tagNameList[index] })),
    pictureUrl: pictures.map((picture) => ({
      id: Number(picture.id) || next(world, 'designPicture', 1001),
      skcId: id,
      pictureUrl: String(picture.pictureUrl),
    })),
  }
}
/** Buyers add to their own tasks, until the last day is over. */
function ownTask({ user, world }: Request, id: unknown) {
  const task = taskOf(world, id)
  if (task.buyerId !== user.userId) refuse(`任务由${task.buyerName || '别人'}负责`)
  if (isOver(task.uploadEndTime)) refuse('传款已截止')
  return task
}

const detail = ({ input, world }: Request) => {
  const { scores, ...style } = styleOf(world, input.id)
  return {
    ...headOf(taskOf(world, style.taskId)),
    ...style,
    scoreList: scores,
    compositeScore: compositeScore({ ...style, scores } as Style),
  }
}

export default service(['styleSelection'], {
  GetBuyerTaskData({ input, world }) {
    const results = (buyerId: number) => {
      const audited = tasksAsked(world, { ouId: input.ouId, buyerId })
        .flatMap((task) => stylesOf(world, task))
        .filter((style) => style.audit)
      const pass = audited.filter((style) => style.audit!.isPass).length
      return {
        pass,
        noPass: audited.length - pass,
        rate: audited.length ? `${Math.round((pass / audited.length) * 100)}%` : 0,
      }
    }
    const ownResults = results(Number(input.buyerId))
    return {
      ...ownResults,
      rank: 1 + buyers(world).filter(({ userId }) => results(userId).pass > ownResults.pass).length,
    }
  },
  GetTaskTotal({ input, world }) {
    const { tasks, styles } = planOf(world)
    const publishedStyles = styles.filter((style) => style.isPublished)
    return {
      uploadCount: tasks.filter((task) => task.buyerId === Number(input.buyerId) && !hasAllStyles(world, task)).length,
      gradeCount: publishedStyles.filter((style) => !isScoredBy(style, Number(input.buyerId))).length,
      issuedAuditCount: publishedStyles.filter((style) => !style.audit).length,
      finalAuditCount: publishedStyles.filter((style) => style.audit?.isPass && !style.lastAudit).length,
    }
  },
  GetTaskList: ({ input, world }) =>
    withCount(tasksAsked(world, input).filter((task) => !!task.buyerId === !!input.buyerEnabled)),
  Create({ body, world }) {
    const records = rowsOf(body)
      .map(anyCase)
      .map((record) => ({ record, task: taskOf(world, record.id), buyer: record.productTaskBuyerList?.[0] }))
    for (const { task, buyer } of records) {
      if (!buyer) refuse('请分配传款人')
      if (task.buyerId) refuse(`任务“${task.structName}”已由${task.buyerName}接走`)
    }
    for (const { record, task, buyer } of records) {
      const { uploadEndTime, evaluationEndTime, evaluativeRuleId } = record
      Object.assign(task, {
        buyerId: Number(buyer.buyerId),
        buyerName: buyer.buyerName,
        uploadEndTime,
        evaluationEndTime,
        evaluativeRuleId,
        taskStartTime: inDays(0),
      })
    }
  },
  UpdateSKCStatus({ body, world }) {
    const tasks = rowsOf(body).map(({ taskId, buyerId }) => {
      const task = taskOf(world, taskId)
      // The buyer may have returned the task, and somebody else may have taken it.
      return task.buyerId === Number(buyerId)
        ? task
        : refuse(`任务“${task.structName}”${task.buyerId ? `已由${task.buyerName}接走` : '已退回'}`)
    })
    for (const task of tasks) if (stylesOf(world, task).length) refuse(`任务“${task.structName}”已有款式，不能退回`)
    for (const task of tasks)
      Object.assign(task, {
        buyerId: 0,
        buyerName: '',
        uploadEndTime: '',
        evaluationEndTime: '',
        evaluativeRuleId: '',
        taskStartTime: '',
      })
  },
  GetSKCList({ input, world }) {
    const tasks = tasksAsked(world, input).filter(
      (task) => task.buyerId && hasAllStyles(world, task) === !!Number(input.IsFinish),
    )
    return withCount(
      tasks.map((task) => {
        const styles = stylesOf(world, task)
        const pictures = styles.map((style) => ({
          id: style.id,
          pictureUrl: style.pictureUrl[0]?.pictureUrl ?? '',
          designNo: style.designNo,
          isPublished: style.isPublished,
          isPassed: style.audit ? (style.audit.isPass ? 'True' : 'False') : '',
        }))
        return { ...task, finishSkcQty: styles.filter(({ isPublished }) => isPublished).length, pictureUrl: pictures }
      }),
    )
  },
  GetProjectInfoById: ({ input, world }) => headOf(taskOf(world, input.taskId)),
  /** The style as its buyer has written it. Scores and audits have their own calls. */
  GetSkcById(request) {
    const { scoreList: _scores, compositeScore: _points, audit: _audit, lastAudit: _last, ...skc } = detail(request)
    return skc
  },
  GetLastAuditById: detail,
  CreateSkc(request) {
    const { user, world } = request
    const task = ownTask(request, request.input.taskId)
    const { styles } = planOf(world)
    const id = Math.max(...styles.map((style) => style.id)) + 1
    styles.push({
      seq: 0,
      scores: [],
      ...styleFieldsOf(request, id),
      id,
      taskId: task.id,
      buyerId: user.userId,
      buyerName: user.userName,
    } as unknown as Style)
  },
  UpdateSkc(request) {
    const style = styleOf(request.world, request.input.id)
    ownTask(request, style.taskId)
    if (style.audit) refuse(`款式 ${style.designNo} 已审核，不能修改`)
    Object.assign(style, styleFieldsOf(request, style.id))
  },
  GetEvaluationList: (request) =>
    auditRows(request, (style) => isScoredBy(style, request.user.userId) === !!request.input.isGrade),
  SetScore: score,
  SkcAudit: audit,
  SkcUnAudit: withdrawAudit,
  GetLastAuditList: (request) =>
    auditRows(request, (style) => !!style.audit?.isPass && !!style.lastAudit === !!Number(request.input.LastAudit)),
  LastAudit: finalAudit,
  GetWorkList({ input, world }) {
    const rows = tasksAsked(world, input)
      .filter(({ buyerId }) => buyerId)
      .map((task) => progressOf(world, task))
    return withCount(rows.filter((row) => isDone(row) === !!input.isFinish))
  },
  GetWorkListInfoById: ({ input, world }) => scheduleOf(world, taskOf(world, input.taskId)),
})
