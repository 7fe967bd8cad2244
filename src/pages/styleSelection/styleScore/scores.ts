import { pageAddress } from '@/platform'
import { planList, planQuery, type PlanQuery, type StyleRow } from '@/styleSelection'

export const addressOf = ({ taskId: id, compositeScore }: StyleRow) =>
  pageAddress('/pages/Buyer/scoreDetail/scoreDetail', { id, compositeScore })

export interface ScoreQuery extends PlanQuery {
  isGrade: boolean
}

/** Styles that wait for the user's points, and those that have them. */
export const scoreList = () =>
  planList<ScoreQuery, StyleRow>('ProductTask/GetEvaluationList', {
    query: () => ({ ...planQuery(), isGrade: false }),
    tabOf: ({ isGrade }) => Number(isGrade),
    idOf: ({ taskId }) => taskId,
    tabs: [
      { text: ['notScored', '未打分'], fields: { isGrade: false } },
      { text: ['scored', '已打分'], fields: { isGrade: true } },
    ],
    detail: (_id, _context, row) => (row ? addressOf(row) : ''),
    opensFirst: false,
    end: ['noMoreData', '没有更多数据了'],
  })
