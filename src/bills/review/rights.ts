/**
 * Whether the user may change a saved bill, by Sys0084: "0" everybody, "1" who made it, "2" the office too. A bill that names
 * nobody is everybody's.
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
