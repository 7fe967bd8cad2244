import { pageAddress } from '@/platform'
import { planList, planQuery, type PlanList, type PlanQuery, type StyleRow } from '@/styleSelection'

interface LastAuditQuery extends PlanQuery {
  /** 0 waits, 2 is audited. */
  LastAudit: 0 | 2
}

export function lastAudits() {
  const styles: PlanList<LastAuditQuery, StyleRow> = planList('ProductTask/GetLastAuditList', {
    query: (): LastAuditQuery => ({ ...planQuery(), LastAudit: 0 }),
    tabOf: ({ LastAudit }) => (LastAudit ? 1 : 0),
    idOf: ({ taskId }) => taskId,
    tabs: [
      { text: ['waitsForAudit', '待审核'], fields: { LastAudit: 0 }, count: () => styles.counts[0] ?? 0 },
      { text: ['audited', '已审核'], fields: { LastAudit: 2 }, count: () => styles.counts[1] ?? 0 },
    ],
    detail: (id, _context, row) =>
      pageAddress('pages/Buyer/auditDetail/auditDetail', { id, checkStatus: row?.checkStatus ?? '', url: 'lastAudit' }),
    opensFirst: false,
    empty: ['noStyles', '没有款式'],
  })
  return { kind: styles.kind, countAudited: () => styles.count(1, { ...planQuery(), LastAudit: 2 }) }
}
