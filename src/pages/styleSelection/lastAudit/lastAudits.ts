import { pageAddress } from '@/platform'
import { planList, planQuery, type PlanQuery, type StyleRow } from '@/styleSelection'

interface LastAuditQuery extends PlanQuery {
  /** 0 waits, 2 is audited. */
  LastAudit: 0 | 2
}

export const lastAudits = () =>
  planList<LastAuditQuery, StyleRow>('ProductTask/GetLastAuditList', {
    query: () => ({ ...planQuery(), LastAudit: 0 }),
    tabOf: ({ LastAudit }) => (LastAudit ? 1 : 0),
    idOf: ({ taskId }) => taskId,
    tabs: [
      { text: ['waitsForAudit', '待审核'], fields: { LastAudit: 0 } },
      { text: ['audited', '已审核'], fields: { LastAudit: 2 } },
    ],
    detail: (id, _context, row) =>
      pageAddress('pages/Buyer/auditDetail/auditDetail', { id, checkStatus: row?.checkStatus ?? '', url: 'lastAudit' }),
    opensFirst: false,
    empty: ['noStyles', '没有款式'],
  })
