import type { Fact } from '@/changes'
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

/** All areas go out together. */
export const saveThresholds = ({ path, roleType }: Asking, updatelist: Threshold[]) =>
  askSection(path, { isUpdate: true, updatelist, roleType })
/** Both of an area's shares, by which sheets and colleagues are compared. */
export const limitFields = [
  { field: 'lowQty', label: '低罐数份额（%）' },
  { field: 'lowNum', label: '低新客份额（%）' },
] as const
type Shares = Record<string, number>
const shareKey = (row: Threshold, field: keyof Limits) => `${keyOf(row)} ${field}`
export const sharesOf = (rows: Threshold[]): Shares =>
  Object.fromEntries(rows.flatMap((row) => limitFields.map(({ field }) => [shareKey(row, field), row[field]])))
export const withShares = (rows: Threshold[], shares: Shares): Threshold[] =>
  rows.map((row) => ({
    ...row,
    ...Object.fromEntries(limitFields.map(({ field }) => [field, shares[shareKey(row, field)]])),
  }))
export const factsOfShares = (rows: Threshold[], shares: Shares): Fact[] =>
  rows.flatMap((row) =>
    limitFields.map(({ field, label }) => ({
      key: shareKey(row, field),
      label: `${row.areaName ?? ''} ${label}`,
      text: String(shares[shareKey(row, field)] ?? ''),
    })),
  )

/** What was typed as a share; an empty field is 0. */
export const shareOf = (text: string) => (text.trim() === '' ? 0 : Number(text))
export const isShare = (share: number) => share >= 0 && share <= 100
