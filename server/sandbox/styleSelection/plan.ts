import { dateOf, dayOf, dayText } from '../world/clock'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Account } from '../world/people'

/** A buyer's task: to design so many styles of one structure for the season. */
export interface Task extends Fields {
  id: number
  devYear: number
  seasonId: number
  bandId: number
  brandName: string
  structName: string
  skcQty: number
  /** The last days for adding and for scoring styles. Empty means no limit. */
  uploadEndTime: string
  evaluationEndTime: string
  taskStartTime: string
  buyerId: number
  buyerName: string
}

interface Verdict {
  isPass: boolean
  checker: string
  checkNote: string
  userName: string
  checkTime: string
}

/** A style in one colour. It goes from stage to stage: published, scored, audited, chosen. */
export interface Style extends Fields {
  id: number
  taskId: number
  buyerId: number
  buyerName: string
  designNo: string
  pictureUrl: { id: number; skcId: number; pictureUrl: string }[]
  isPublished: boolean
  scores: { userId: number; userName: string; score: number; remark: string }[]
  audit?: Verdict
  lastAudit?: Verdict
}

const values = (firstId: number, names: string[]) =>
  names.map((propertyValueName, index) => ({
    id: firstId + index,
    propertyValueCode: `${index + 1}`,
    propertyValueName,
  }))
const thisYear = dateOf().year
/** The properties by which a plan is divided, with their codes. */
export const planValues: Record<string, ReturnType<typeof values>> = {
  Year: values(9701, [`${thisYear}`, `${thisYear + 1}`]),
  Season: values(9711, ['春季', '夏季', '秋季', '冬季']),
  Band: values(9721, ['秋一波', '秋二波', '冬一波']),
}
const nameOf = (code: string, id: number) => planValues[code].find((value) => value.id === id)?.propertyValueName ?? ''

export const scoringRules = [
  { id: 1, evaluativeRuleName: '十分制，取平均分' },
  { id: 2, evaluativeRuleName: '评审组一致通过' },
]
export const tagGroups = [
  {
    id: 1,
    ptagTypeName: '风格',
    ptags: [
      { id: 11, ptagName: '通勤' },
      { id: 12, ptagName: '户外' },
      { id: 13, ptagName: '复古' },
    ],
  },
  {
    id: 2,
    ptagTypeName: '版型',
    ptags: [
      { id: 21, ptagName: '修身' },
      { id: 22, ptagName: '宽松' },
    ],
  },
]

/** Buyers have their own accounts, so a task names the user. */
export const buyers = (world: World) =>
  world.accounts.filter(({ roleCodes, userCode }) => roleCodes.includes('buyer') || userCode === 'office')

/** The date so many days from today. */
export const inDays = (days: number) => dayText(dayOf(Date.now()) + days)

function firstPlan(world: World) {
  const [head, buyer] = buyers(world)
  const pictures = [
    ...new Set(
      catalogue(world)
        .skus.filter(({ categoryId }) => categoryId === 3)
        .map(({ productId }) => `goods/${productId}.svg`),
    ),
  ]
  const task = (
    id: number,
    structName: string,
    skcQty: number,
    [seasonId, bandId]: number[],
    owner?: Account,
    days = 14,
  ): Task => ({
    id,
    ouId: 3,
    projectId: 71,
    devYear: thisYear,
    seasonId,
    seasonCode: `${seasonId - 9710}`,
    seasonName: nameOf('Season', seasonId),
    bandId,
    bandName: nameOf('Band', bandId),
    brandName: '青禾',
    structName,
    skcQty,
    propertyValueId1: 1,
    propertyValueName1: '羊毛',
    seq: id,
    taskStartTime: owner ? inDays(days - 21) : '',
    uploadEndTime: owner ? inDays(days) : '',
    evaluationEndTime: owner ? inDays(days + 7) : '',
    evaluativeRuleId: owner ? 1 : '',
    buyerId: owner?.userId ?? 0,
    buyerName: owner?.userName ?? '',
  })
  const [autumn, winter, secondAutumn] = [
    [9713, 9721],
    [9714, 9723],
    [9713, 9722],
  ]
  const tasks = [
    task(1, '夹克', 12, secondAutumn),
    task(2, '风衣', 4, secondAutumn),
    task(3, '衬衫', 6, autumn),
    task(4, '针织衫', 5, autumn),
    task(5, '羽绒服', 8, winter),
    task(6, '短外套', 3, secondAutumn, buyer),
    task(7, '大衣', 2, winter, head),
    task(8, '马甲', 1, autumn, buyer, -3),
  ]
  const style = (id: number, taskId: number, owner: Account, skcName: string, more: Partial<Style> = {}): Style => ({
    id,
    taskId,
    seq: 0,
    buyerId: owner.userId,
    buyerName: owner.userName,
    designNo: `SJ${thisYear}${String(id).padStart(3, '0')}`,
    skcName,
    colorId: 0,
    colorName: '',
    remark: '',
    pictureUrl: [{ id: id * 10, skcId: id, pictureUrl: pictures[id % pictures.length] }],
    ptagList: [{ ptagId: 11, ptagName: '通勤' }],
    isPublished: true,
    scores: [],
    ...more,
  })
  const passed = {
    isPass: true,
    checker: 'SH',
    checkNote: '不错，通过',
    userName: head.userName,
    checkTime: inDays(-2),
  }
  const points = (score: number) => [{ userId: head.userId, userName: head.userName, score, remark: '' }]
  const styles = [
    style(1, 6, buyer, '短款工装外套', { scores: points(9) }),
    style(2, 6, buyer, '立领短外套', { scores: points(5) }),
    style(3, 7, head, '双排扣大衣', { scores: points(8), audit: passed }),
    style(4, 7, head, '浴袍式大衣', { scores: points(7), audit: passed, lastAudit: passed }),
    style(5, 8, buyer, '绗缝马甲', { scores: points(4), audit: { ...passed, isPass: false, checkNote: '版型偏大' } }),
  ]
  return { tasks, styles }
}
export const planOf = (world: World) => world.keep('designPlan', () => firstPlan(world))

export const taskOf = (world: World, id: unknown) =>
  planOf(world).tasks.find((task) => task.id === Number(id)) ?? refuse('设计任务不存在')
export const styleOf = (world: World, id: unknown) =>
  planOf(world).styles.find((style) => style.id === Number(id)) ?? refuse('款式不存在或已被删除')
export const stylesOf = (world: World, { id }: Task) => planOf(world).styles.filter(({ taskId }) => taskId === id)

export const published = (world: World, task: Task) => stylesOf(world, task).filter(({ isPublished }) => isPublished)
export const hasAllStyles = (world: World, task: Task) => published(world, task).length >= task.skcQty
/** A deadline ends with its day. */
export const isOver = (day: string) => !!day && day.slice(0, 10) < inDays(0)

export const headOf = ({ devYear, seasonName, bandName, brandName, structName, buyerName }: Task) => ({
  devYear,
  seasonName,
  bandName,
  brandName,
  structName,
  buyerName,
})
export const compositeScore = ({ scores }: Style) =>
  scores.length ? Math.round((scores.reduce((sum, { score }) => sum + score, 0) / scores.length) * 10) / 10 : 0

const numbers = (asked: unknown) => [asked ?? []].flat().map(Number).filter(Boolean)
/** The tasks that fit the filters of a request. Empty lists don't filter. */
export const tasksAsked = (world: World, input: Fields) =>
  planOf(world).tasks.filter((task) =>
    (
      [
        ['ouId', task.ouId],
        ['year', task.devYear],
        ['season', task.seasonId],
        ['bandId', task.bandId],
        ['buyerId', task.buyerId],
      ] as const
    ).every(([field, value]) => !numbers(input[field]).length || numbers(input[field]).includes(value)),
  )
