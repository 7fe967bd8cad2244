import { call } from '@/api'
import type { Bill } from '../bill/kind'

/** What somebody has done with a bill, or said of it. */
export interface ReviewStep {
  createdTime: string
  userName: string
  checkResult: string
  /** How long it took, in words. */
  useTime?: string
}

export const reviewLog = async (
  { id, kind }: Pick<Bill, 'id'> & { kind: { pageKey: string } },
  options?: { quiet: boolean },
) =>
  (await call.get<ReviewStep[] | null>(
    'audit',
    'AuditLog/GetAuditFlowLog',
    { id, moduleUrl: kind.pageKey },
    options,
  )) ?? []
