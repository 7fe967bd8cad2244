/** The managers of the regions and provinces. */
export const managers: Record<number, string> = { 1: '林建国', 2: '陈志豪' }
const leaders: Record<number, string> = { 11: '何静', 12: '唐磊', 13: '顾晓', 21: '梁志远', 22: '林雪' }
export const leaderOf = (areaId: number) => leaders[areaId] ?? ''

/** Whether a person whose name contains the text manages a place. */
export const isLedBy = (
  { areaId, theatreId }: { areaId: number; theatreId: number },
  { manager, leader }: { manager: unknown; leader: unknown },
) => (managers[theatreId] ?? '').includes(String(manager ?? '')) && leaderOf(areaId).includes(String(leader ?? ''))
