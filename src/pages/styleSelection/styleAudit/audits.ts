import { planning, type SkcDetail } from '@/styleSelection'

/** The two audits: who may open the page, how a style is loaded, and how it is approved, rejected and taken back. */
interface Audit {
  ask: (id: number) => Promise<SkcDetail>
  /** The page also shows the style's points, and the words of both audits. */
  isJudged: boolean
  /**
   * The field of the page's address with the last result of the audit, and the values that it may have; missing if the
   * page only shows the style.
   */
  resultParam?: { field: string; words: string[] }
  decide?: (id: number, isPass: boolean, reason: string) => Promise<unknown>
  takeBack?: (id: number, reason: string) => Promise<unknown>
}

export const audits: Record<string, Audit | undefined> = {
  publishAudit: {
    ask: planning.style,
    isJudged: false,
    resultParam: { field: 'isPassed', words: ['True', 'False'] },
    decide: (skcId, isPass, checkNote) => planning.audit([{ skcId, checkNote, isPass }]),
    takeBack: planning.takeAuditBack,
  },
  lastAudit: {
    ask: planning.judged,
    isJudged: true,
    resultParam: { field: 'checkStatus', words: ['通过', '未通过'] },
    decide: (id, isPass, reason) => planning.finalAudit(id, isPass ? 1 : 2, reason),
    takeBack: (id, reason) => planning.finalAudit(id, 3, reason),
  },
  employeeScheduleDetail: { ask: planning.judged, isJudged: true },
}
