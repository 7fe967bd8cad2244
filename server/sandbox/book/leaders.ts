/** Who answers for a theatre, and who for each province. */
export const managers: Record<number, string> = { 1: '林建国', 2: '陈志豪' }
const leaders: Record<number, string> = { 11: '何静', 12: '唐磊', 13: '顾晓', 21: '梁志远', 22: '林雪' }
export const leaderOf = (areaId: number) => leaders[areaId] ?? ''

/** Whether a place is theirs whom one has searched for, by a part of their names. */
export const isLedBy = (
  { areaId, theatreId }: { areaId: number; theatreId: number },
  { manager, leader }: { manager: unknown; leader: unknown },
) => (managers[theatreId] ?? '').includes(String(manager ?? '')) && leaderOf(areaId).includes(String(leader ?? ''))
