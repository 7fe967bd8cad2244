/**
 * Whether the user may change a saved bill. Sys0084 allows it to everybody ("0"), its maker ("1"), or also the office
 * ("2"). Without a maker, everybody may.
 */
export function Sys0084Control(
  value: string | undefined,
  user: { userId: number; isStore: boolean },
  createrId: unknown,
) {
  const isCreator = !Number(createrId) || Number(createrId) === user.userId
  if (value === '0') return true
  if (value === undefined || value === '1') return isCreator
  return value === '2' && (!user.isStore || isCreator)
}
