import { isSameJson } from '@/common'
import type { Text, Translate } from '@/api'
import type { Fact } from '@/changes'
import { askSection } from '../useSection'

/** The shares, in percent, below which an area's organisations count as low. The other fields belong to the back end. */
export interface Threshold {
  opAreaId?: number
  areaName?: string
  lowQty: number
  lowNum: number
  modifiedBy?: string
  modifiedTime?: string
}
export type Limits = Pick<Threshold, 'lowQty' | 'lowNum'>

/** An area. `key` is its id, or its name if it has no id, or else its position. */
export interface Area {
  key: string
  name: string
  row: Threshold
}
export const areasOf = (rows: Threshold[]): Area[] =>
  rows.map((row, index) => ({
    key: String(row.opAreaId || row.areaName || placeKey(index)),
    name: row.areaName || `业务地区 ${index + 1}`,
    row,
  }))
const placeKey = (index: number) => `place ${index + 1}`
/** Whether these are the same areas, in the same order. */
export const areSameAreas = (some: Threshold[], others: Threshold[]) =>
  isSameJson(areasOf(some).map(idOf), areasOf(others).map(idOf))
const idOf = ({ key, name }: Area) => [key, name]
/** When the areas have changed, a value that was typed for a position is dropped. */
export const isStillThere = (key: string, rows: Threshold[]) =>
  areasOf(rows).some((area, index) => area.key === key && key !== placeKey(index))

interface Asking {
  path: string
  userId?: number
  roleType?: string
}
export const readThresholds = async ({ path, ...who }: Asking) =>
  (await askSection<Threshold[]>(path, { isUpdate: false, ...who })) ?? []

/** All areas are saved together. */
export const saveThresholds = ({ path, roleType }: Asking, updatelist: Threshold[]) =>
  askSection(path, { isUpdate: true, updatelist, roleType })
/** Both shares of an area, for comparing the sheet with colleagues' changes. */
export const limitFields: { field: keyof Limits; label: Text }[] = [
  { field: 'lowQty', label: ['fewCansShare', '低罐数份额（%）'] },
  { field: 'lowNum', label: ['fewNewShare', '低新客份额（%）'] },
]
type Shares = Record<string, number>
const shareKey = (key: string, field: keyof Limits) => `${key} ${field}`
export const sharesOf = (rows: Threshold[]): Shares =>
  Object.fromEntries(
    areasOf(rows).flatMap(({ key, row }) => limitFields.map(({ field }) => [shareKey(key, field), row[field]])),
  )
export const withShares = (rows: Threshold[], shares: Shares): Threshold[] =>
  areasOf(rows).map(({ key, row }) => ({
    ...row,
    ...Object.fromEntries(limitFields.map(({ field }) => [field, shares[shareKey(key, field)]])),
  }))
export const factsOfShares = (t: Translate, rows: Threshold[], shares: Shares): Fact[] =>
  areasOf(rows).flatMap(({ key, name }) =>
    limitFields.map(({ field, label }) => ({
      key: shareKey(key, field),
      label: `${name} ${t(...label)}`,
      text: String(shares[shareKey(key, field)] ?? ''),
    })),
  )

/** The typed share; an empty field is 0. */
export const shareOf = (text: string) => (text.trim() === '' ? 0 : Number(text))
export const isShare = (share: number) => share >= 0 && share <= 100
