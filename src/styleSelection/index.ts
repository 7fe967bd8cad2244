/** Shared by the pages for choosing styles, from the plan of a season to the final collection. */
export { tasksToAssign, useAssignment } from './assignment'
export { default as AssignmentForm } from './AssignmentForm.vue'
export { factsOfStyle, verdictText } from './facts'
export { entriesOf, groupsToAudit, type AuditEntry } from './groups'
export { giveScore, scheduleList } from './assumed'
export { ask, planList, planQuery, type PlanQuery } from './lists'
export { usePlanFilters, type Buyer } from './lookups'
export { currentBuyer, planning, type Assignment } from './planning'
export { uploadStylePicture } from './pictures'
export { default as PictureCrop } from './PictureCrop.vue'
export { default as ProjectLines } from './ProjectLines.vue'
export type {
  DesignTask,
  ProjectFields,
  Schedule,
  Score,
  Skc,
  SkcDetail,
  SkcTask,
  StylePicture,
  StyleRow,
  TaskStyle,
  Verdict,
} from './records'
export { styleIdOf } from './records'
export { default as ScheduleCard } from './ScheduleCard.vue'
export { default as StyleCard } from './StyleCard.vue'
export { default as StylePage } from './StylePage.vue'
