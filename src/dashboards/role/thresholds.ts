import { askSection } from '../useSection'

/** From which share on, in percent, an area's organisations are no longer low. The rest of the row belongs to the back end. */
export interface Threshold {
  opAreaId?: number
  areaName?: string
  lowQty: number
  lowNum: number
  modifiedBy?: string
  modifiedTime?: string
}
export type Limits = Pick<Threshold, 'lowQty' | 'lowNum'>
export const keyOf = ({ opAreaId, areaName }: Threshold) => String(opAreaId ?? areaName ?? '')

interface Asking {
  path: string
  userId?: number
  roleType?: string
}
export const readThresholds = async ({ path, ...who }: Asking) =>
  (await askSection<Threshold[]>(path, { isUpdate: false, ...who })) ?? []

/** All areas go out together, so they are read again just before: only what was changed here is laid over them. */
export async function saveThresholds(asking: Asking, changes: ReadonlyMap<string, Partial<Limits>>) {
  const rows = await readThresholds(asking)
  const gone = [...changes.keys()].filter((key) => !rows.some((row) => keyOf(row) === key))
  if (gone.length) return { gone, rows }
  await askSection(asking.path, {
    isUpdate: true,
    updatelist: rows.map((row) => ({ ...row, ...changes.get(keyOf(row)) })),
    roleType: asking.roleType,
  })
  return { gone, rows }
}

/** What was typed as a share; an empty field is 0. */
export const shareOf = (text: string) => (text.trim() === '' ? 0 : Number(text))
export const isShare = (share: number) => share >= 0 && share <= 100
