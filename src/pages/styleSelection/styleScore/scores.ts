import { pageAddress } from '@/platform'
import { planList, planQuery, type PlanList, type PlanQuery, type StyleRow } from '@/styleSelection'

export const addressOf = ({ taskId: id, compositeScore }: StyleRow) =>
  pageAddress('/pages/Buyer/scoreDetail/scoreDetail', { id, compositeScore })

export interface ScoreQuery extends PlanQuery {
  isGrade: boolean
}
const scored = { isGrade: true }

/** Styles that wait for the user's points, and those that have them. */
export function scoreList() {
  const styles: PlanList<ScoreQuery, StyleRow> = planList('ProductTask/GetEvaluationList', {
    query: (): ScoreQuery => ({ ...planQuery(), isGrade: false }),
    tabOf: ({ isGrade }) => Number(isGrade),
    idOf: ({ taskId }) => taskId,
    tabs: [
      { text: ['notScored', '未打分'], fields: { isGrade: false }, count: () => styles.counts[0] ?? 0 },
      { text: ['scored', '已打分'], fields: scored, count: () => styles.counts[1] ?? 0 },
    ],
    detail: (_id, _context, row) => (row ? addressOf(row) : ''),
    opensFirst: false,
    end: ['noMoreData', '没有更多数据了'],
  })
  return { kind: styles.kind, countScored: () => styles.count(1, { ...planQuery(), ...scored }) }
}
