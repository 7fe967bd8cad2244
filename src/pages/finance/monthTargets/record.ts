import { isSame } from '@/changes'
import { figureText, patch, readDate } from '@/common'
import type { RecordRow } from '@/records'
import type { TargetEntry } from './entries'
import type { Head } from './headRows'
import type { Mode, Plan, Split } from './split'
import { compareDate, getDaysInMonth } from './weeks'

interface Custom {
  targetDisplayId: number
  targetValue: number | string
  targetFactor: number | string
}
export interface TargetDay {
  targetDate: string
  customDays: Custom[] | null
  [field: string]: unknown
}
interface StoredPlan extends Plan {
  targetType: number
  typeId: unknown
  targetDisplayId: number
}
/** A shop's targets of one month, as they are stored. */
export interface TargetRecord {
  id: number
  ouId: number
  ouName: string
  shopId: number
  shopName: string
  brandId: number
  brandName: string
  year: number
  /** A date in the month. */
  targetMonth: string
  status: number
  customMonths: Custom[] | null
  dayLst: TargetDay[]
  monthDtlLst: StoredPlan[] | null
  [field: string]: unknown
}

/** The values of an organisation's own target, which are in separate lists. */
const customOf = (list: Custom[] | null | undefined, { targetDisplayId }: TargetEntry) =>
  list?.find((one) => one.targetDisplayId === targetDisplayId)
type Value = number | string

/** Reads a stored target without recalculating anything. */
function readSplit(record: TargetRecord, entry: TargetEntry): Split {
  const { typeId, key, factoKey, keyId } = entry
  // The plan of an organisation's own target isn't stored.
  const plan = typeId
    ? undefined
    : record.monthDtlLst?.find(({ targetType, tacticId }) => targetType === keyId && tacticId)
  const storedDays = record.dayLst.map((day) =>
    typeId
      ? { value: customOf(day.customDays, entry)?.targetValue, weight: customOf(day.customDays, entry)?.targetFactor }
      : { value: day[key] as Value, weight: day[factoKey] as Value },
  )
  // When days were typed later, the target keeps its plan, but has no weights from which the days could be calculated.
  const mode: Mode = plan && storedDays.some(({ weight }) => Number(weight)) ? 3 : Number(storedDays[0]?.weight) ? 2 : 1
  return {
    mode,
    month: (typeId ? customOf(record.customMonths, entry)?.targetValue : (record[key] as Value)) ?? '',
    days: storedDays.map(({ value }) => value ?? ''),
    weights: storedDays.map(({ weight }) => (mode === 1 ? 0 : (weight ?? 0))),
    ...(plan && mode === 3 && { plan: { tacticId: plan.tacticId, tacticName: plan.tacticName } }),
  }
}

const withCustom = (list: Custom[] | null, entry: TargetEntry, targetValue: Value, targetFactor: Value): Custom[] => [
  ...(list ?? []).filter(({ targetDisplayId }) => targetDisplayId !== entry.targetDisplayId),
  {
    targetDisplayId: entry.targetDisplayId,
    targetValue: Number(targetValue) || 0,
    targetFactor: Number(targetFactor) || 0,
  },
]

/** The record with this target in it; all others stay as they are. */
function writeSplit(
  record: TargetRecord,
  entry: TargetEntry,
  { mode, month, days, weights, plan }: Split,
): TargetRecord {
  const { typeId, key, factoKey, keyId, targetDisplayId } = entry
  const weightOf = (index: number) => (mode === 1 ? 0 : Number(weights[index]) || 0)
  const dayLst = record.dayLst.map((day, index) =>
    typeId
      ? { ...day, customDays: withCustom(day.customDays, entry, days[index], weightOf(index)) }
      : { ...day, [key]: Number(days[index]) || 0, [factoKey]: weightOf(index) },
  )
  if (typeId)
    return {
      ...record,
      dayLst,
      customMonths: withCustom(
        record.customMonths,
        entry,
        month,
        customOf(record.customMonths, entry)?.targetFactor ?? 0,
      ),
    }
  const plans = record.monthDtlLst ?? []
  const isKnown = plans.some(({ targetType }) => targetType === keyId)
  const monthDtlLst = isKnown
    ? plans.map((one) => (one.targetType === keyId && plan ? { ...one, ...plan } : one))
    : [...plans, ...(mode === 3 && plan ? [{ ...plan, targetType: keyId, typeId, targetDisplayId }] : [])]
  return { ...record, dayLst, monthDtlLst, [key]: Number(month) || 0 }
}

const dayFields = ['id', 'groupId', 'shopTargetId', 'seq']
/** A month without targets. It contains all of its days, each with 0. */
export function blankRecord(
  { month, ouId, ouName, shopId, shopName, brandId, brandName, year }: Head,
  entries: TargetEntry[],
): TargetRecord {
  const systemEntries = entries.filter(({ typeId }) => !typeId)
  const zeros = Object.fromEntries(
    [...dayFields, ...systemEntries.flatMap(({ key, factoKey }) => [key, factoKey])].map((field) => [field, 0]),
  )
  return {
    ...{ ouId, ouName, shopId, shopName, brandId, brandName, year },
    id: 0,
    status: 0,
    targetMonth: `${year}-${String(month).padStart(2, '0')}-01 00:00:00`,
    customMonths: [],
    monthDtlLst: [],
    ...Object.fromEntries(systemEntries.map(({ key }) => [key, ''])),
    dayLst: getDaysInMonth(year, month).map((targetDate) => ({
      ...zeros,
      shopId,
      targetDate,
      customDays: [],
    })),
  }
}

/** Stored days may come in any order, or with gaps. */
function inOrder(record: TargetRecord, month: number): TargetRecord {
  const dayLst = getDaysInMonth(record.year, month).map(
    (targetDate) =>
      record.dayLst?.find((day) => compareDate(day.targetDate, targetDate)) ?? {
        targetDate,
        shopId: record.shopId,
        customDays: [],
      },
  )
  return { ...record, dayLst }
}

/**
 * A month's targets while they are edited. Each has two fields, its month and its spread over the days, which change together, so
 * that a user's month is never combined with a colleague's days.
 */
export type Targets = Head & { status: number; [field: string]: unknown }

const spreadOf = ({ key }: TargetEntry) => `${key} days`
export const splitFields = (entry: TargetEntry, { month, ...spread }: Split) => ({
  [entry.key]: month,
  [spreadOf(entry)]: spread,
})
export const splitIn = (targets: Targets, entry: TargetEntry) =>
  ({ month: targets[entry.key], ...(targets[spreadOf(entry)] as object) }) as Split

/** A stored record as the page has it. */
export function targetsOf(record: TargetRecord, entries: TargetEntry[]): Targets {
  const { ouId, ouName, shopId, shopName, brandId, brandName, status, targetMonth } = record
  const date = readDate(targetMonth)
  const [year, month] = [date.getFullYear(), date.getMonth() + 1]
  const days = inOrder({ ...record, year }, month)
  const head = { ouId, ouName, shopId, shopName, brandId, brandName, year, month, status }
  return patch(head, ...entries.map((entry) => splitFields(entry, readSplit(days, entry))))
}

/** The record with the changed targets in it. */
export function withTargets(record: TargetRecord, targets: Targets, entries: TargetEntry[]): TargetRecord {
  const targetsBefore = targetsOf(record, entries)
  const { year, month } = targets
  return entries
    .filter((entry) => !isSame(splitIn(targetsBefore, entry), splitIn(targets, entry)))
    .reduce((all, entry) => writeSplit(all, entry, splitIn(targets, entry)), inOrder({ ...record, year }, month))
}

/** A new record as it is sent. A month without input is sent as 0. */
export function newRecord(targets: Targets, entries: TargetEntry[]): TargetRecord {
  const record = withTargets(blankRecord(targets, entries), targets, entries)
  const systemEntries = entries.filter(({ typeId }) => !typeId)
  return { ...record, ...Object.fromEntries(systemEntries.map(({ key }) => [key, Number(record[key]) || 0])) }
}

/** Whether both have the same numbers. An empty field counts as 0, as in the stored record. */
export const areAlike = (one: Targets, other: Targets, entries: TargetEntry[]) =>
  entries.every((entry) => {
    const [mine, theirs] = [one, other].map((targets) => {
      const { month, days } = splitIn(targets, entry)
      return [month, ...days].map((value) => Number(value) || 0)
    })
    return isSame(mine, theirs)
  })

/** The page renders its targets itself. These rows are only used to check for missing values and for a colleague's changes. */
export const targetRows = (entry: TargetEntry, name: string): RecordRow<Targets>[] => [
  {
    kind: 'own',
    label: entry.head,
    field: entry.key,
    textOf: (targets) => figureText(targets[entry.key] as Value),
    faultOf: (targets) =>
      entry.isRequired && !Number(targets[entry.key]) ? ['targetMissing', '请填写{0}', name] : undefined,
  },
  { kind: 'own', label: ['targetByDay', '{0}（每日）', name], field: spreadOf(entry) },
]
