import { refuse, type Request } from '../service'
import type { World } from '../world'
import {
  compositeScore,
  headOf,
  hasAllStyles,
  isOver,
  published,
  styleOf,
  stylesOf,
  taskOf,
  tasksAsked,
  type Style,
  type Task,
} from './plan'

const verdict = ({ user }: Request, isPass: boolean, { checker, note }: { checker: unknown; note: unknown }) => ({
  isPass,
  checker: String(checker ?? ''),
  checkNote: String(note ?? ''),
  userName: user.userName,
  checkTime: new Date().toISOString(),
})
const nameOf = ({ designNo }: Style) => `款式 ${designNo} `

/** Points from 1 to 10; a new score replaces the same user's old one. */
export function score(request: Request) {
  const { input, user, world } = request
  const style = styleOf(world, input.skcId)
  const points = Number(input.score)
  if (!Number.isInteger(points) || points < 1 || points > 10) refuse('请打 1 到 10 分')
  if (style.audit) refuse(`${nameOf(style)}已审核，不能再打分`)
  if (isOver(taskOf(world, style.taskId).evaluationEndTime)) refuse('评分已截止')
  style.scores = [
    ...style.scores.filter(({ userId }) => userId !== user.userId),
    { userId: user.userId, userName: user.userName, score: points, remark: String(input.remark ?? '') },
  ]
}

/** Audits all styles or none. If a colleague has already audited one of them, the others aren't audited either. */
export function audit(request: Request) {
  const entries = (request.body as { skcId: number; isPass: boolean; checker: string; checkNote: string }[]).map(
    (entry) => ({ ...entry, style: styleOf(request.world, entry.skcId) }),
  )
  for (const { style } of entries) {
    if (!style.isPublished) refuse(`${nameOf(style)}还没有发布`)
    if (style.audit) refuse(`${nameOf(style)}已由${style.audit.userName}审核`)
  }
  for (const { style, isPass, checker, checkNote } of entries)
    style.audit = verdict(request, isPass, { checker, note: checkNote })
}

export function withdrawAudit({ input, world }: Request) {
  const style = styleOf(world, input.id)
  if (!style.audit) refuse(`${nameOf(style)}还没有审核`)
  if (style.lastAudit) refuse(`${nameOf(style)}已终审，请先撤回终审`)
  style.audit = undefined
}

export function finalAudit(request: Request) {
  const { input } = request
  const style = styleOf(request.world, input.id)
  if (!style.audit?.isPass) refuse(`${nameOf(style)}没有通过发布审核`)
  if (Number(input.type) === 3) {
    if (!style.lastAudit) refuse(`${nameOf(style)}还没有终审`)
    return void (style.lastAudit = undefined)
  }
  if (style.lastAudit) refuse(`${nameOf(style)}已由${style.lastAudit.userName}终审`)
  style.lastAudit = verdict(request, Number(input.type) === 1, { checker: input.checker, note: input.remark })
}

const resultText = (one?: { isPass: boolean }) => (one ? (one.isPass ? '通过' : '未通过') : '')
export const isScoredBy = (style: Style, userId: number) => style.scores.some((given) => given.userId === userId)

/** Styles as the lists of scores and of the last audit show them. */
export const auditRows = (request: Request, fits: (style: Style) => boolean) => {
  const { input, world } = request
  const data = tasksAsked(world, input).flatMap((task) =>
    published(world, task)
      .filter(fits)
      .map((style) => ({
        ...headOf(task),
        taskId: style.id,
        designNo: style.designNo,
        compositeScore: compositeScore(style),
        pictureUrl: style.pictureUrl,
        checkStatus: resultText(style.lastAudit),
        ...(style.audit && { audit: resultText(style.audit) }),
      })),
  )
  return { data, count: data.length }
}

const running = '进行中'
const stage = (isBegun: boolean, isDone: boolean) => (isDone ? '已完成' : isBegun ? running : '未开始')

/** How far a buyer's task is done. */
export function progressOf(world: World, task: Task) {
  const styles = published(world, task)
  const [audited, passed] = [styles.filter((style) => style.audit), styles.filter((style) => style.audit?.isPass)]
  const finallyAudited = passed.filter((style) => style.lastAudit)
  const isUploaded = hasAllStyles(world, task)
  const isAudited = isUploaded && audited.length === styles.length
  return {
    taskId: task.id,
    buyerName: task.buyerName,
    year: task.devYear,
    seasonName: task.seasonName,
    bandName: task.bandName,
    brandName: task.brandName,
    structName: task.structName,
    skc: `${task.skcQty}款`,
    uploadStyle: stage(true, isUploaded),
    issuedAudit: stage(isUploaded || audited.length > 0, isAudited),
    lastChioce: stage(passed.length > 0, isAudited && finallyAudited.length === passed.length),
    ...(audited.length && { rate: `${Math.round((passed.length / audited.length) * 100)}%` }),
  }
}
export const isDone = (progress: ReturnType<typeof progressOf>) => progress.lastChioce === '已完成'

export function scheduleOf(world: World, task: Task) {
  const entries = stylesOf(world, task).map((style) => ({
    style,
    row: {
      skcId: style.id,
      pictureUrl: style.pictureUrl[0]?.pictureUrl ?? '',
      sorce: compositeScore(style),
      auditName: resultText(style.lastAudit ?? style.audit) || '未送审',
    },
  }))
  const resultOf = ({ lastAudit, audit: first }: Style) => (lastAudit ?? first)?.isPass
  const rowsFor = (result?: boolean) => entries.filter(({ style }) => resultOf(style) === result).map(({ row }) => row)
  return {
    ...progressOf(world, task),
    pass: rowsFor(true),
    noPass: rowsFor(false),
    noAduit: rowsFor(),
  }
}
