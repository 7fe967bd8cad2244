import { call, settings, withLists } from '@/api'
import { requireRecord } from '@/components'
import { kept } from '@/store'
import type { DesignTask, ProjectFields, Skc, SkcDetail } from './records'

/** The buyer of a task, the deadline, and how its styles are scored. */
export interface Assignment {
  buyer?: { id: number; displayName: string }
  uploadEndTime: string
  evaluationEndTime: string
  evaluativeRuleId: number | ''
}

/** The properties that are sent with a task beside its own fields. */
const propertiesOf = (task: DesignTask) =>
  Object.fromEntries(Object.entries(task).filter(([name]) => /^propertyValue(Id|Name)\d+$/.test(name)))

/** The tasks as they are sent, each with its number. */
function tasksToSend(tasks: DesignTask[], seqOf: (task: DesignTask) => number, { buyer, ...terms }: Assignment) {
  return tasks.map((task) => {
    const { id, ouId, projectId, seasonId, seasonCode, seasonName, bandId, bandName, skcQty } = task
    return {
      id,
      ouId,
      projectId,
      seasonId,
      seasonCode,
      seasonName,
      bandId,
      bandName,
      skcQty,
      ...propertiesOf(task),
      seq: seqOf(task),
      ...terms,
      productTaskBuyerList: buyer ? [{ buyerId: buyer.id, buyerName: buyer.displayName }] : [],
    }
  })
}

export const currentBuyer = () => ({ id: Number(kept.userId.get()), displayName: kept.userName.get() ?? '' })

const detail = async (method: string, id: number) =>
  withLists(requireRecord(await call.get<SkcDetail | null>('mPlan', `ProductTask/${method}`, { id })), 'pictureUrl')
const style = (id: number) => detail('GetSkcById', id)
const judged = (id: number) => detail('GetLastAuditById', id)

/** The service that plans the goods of a season. */
export const planning = {
  /**
   * Tasks that a buyer takes on are numbered by their place in the whole list. Tasks that are assigned are numbered by
   * their place among those assigned with them.
   */
  takeOn: (tasks: DesignTask[], listed: DesignTask[]) =>
    call.post(
      'mPlan',
      'ProductTask/Create',
      tasksToSend(tasks, ({ id }) => listed.findIndex((task) => task.id === id) + 1, {
        buyer: currentBuyer(),
        uploadEndTime: '',
        evaluationEndTime: '',
        evaluativeRuleId: '',
      }),
    ),
  assign: (tasks: DesignTask[], assignment: Assignment) =>
    call.post(
      'mPlan',
      'ProductTask/Create',
      tasksToSend(tasks, (task) => tasks.indexOf(task), assignment),
    ),
  giveBack: (tasks: DesignTask[]) =>
    call.post(
      'mPlan',
      'ProductTask/UpdateSKCStatus',
      tasks.map(({ id, buyerId, buyerName }) => ({ taskId: id, type: 0, buyerId, buyerName })),
    ),
  project: (taskId: number, personnelName: string) =>
    call.get<ProjectFields>('mPlan', 'ProductTask/GetProjectInfoById', { taskId, personnelName }),
  /** A style as its buyer has saved it. */
  style,
  /** A style with its score and both audits. */
  judged,
  save: (skc: Skc) =>
    skc.id ? call.put('mPlan', 'ProductTask/UpdateSkc', skc) : call.post('mPlan', 'ProductTask/CreateSkc', skc),
  /** The publication audit, of one style or of several. */
  audit: <E extends { skcId: number; isPass: boolean; checkNote: string }>(entries: E[]) =>
    call.post(
      'mPlan',
      'ProductTask/SkcAudit',
      entries.map((entry) => ({ ...entry, checker: settings.designChecker })),
    ),
  takeAuditBack: (id: number) => call.post('mPlan', `ProductTask/SkcUnAudit?${new URLSearchParams({ id: `${id}` })}`),
  /** 1 passes, 2 fails, 3 takes back. */
  finalAudit: (id: number, type: 1 | 2 | 3, remark: string) =>
    call.post(
      'mPlan',
      `ProductTask/LastAudit?${new URLSearchParams({ id: `${id}`, checker: settings.designChecker, remark, type: `${type}` })}`,
    ),
}
