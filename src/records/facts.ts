import type { Translate } from '@/api'
import type { Fact } from '@/changes'
import { fullDayText } from '@/common'
import type { RecordRow } from './rows'

type Fields = Record<string, unknown>

/** Ids that only distinguish values. */
const wordless = (value: unknown) => ({ text: JSON.stringify(value ?? ''), isWordless: true })
const areaFields = ['adAreaLevel1', 'adAreaLevel2', 'adAreaLevel3']

/** A row as the page shows it. */
function reads<R>(row: RecordRow<R>, record: R, t: Translate): Pick<Fact, 'text' | 'value' | 'isWordless'> {
  const fields = record as Fields
  const value = fields[row.field]
  switch (row.kind) {
    case 'pick':
    case 'picks':
      return { text: String((typeof row.name === 'string' ? fields[row.name] : row.name(record, t)) ?? '') }
    case 'choice': {
      const choices = typeof row.choices === 'function' ? row.choices(record) : row.choices
      const chosen = choices.find((choice) => String(choice.value) === String(value))
      return { text: chosen ? t(...chosen.text) : String(value ?? ''), value: String(value ?? '') }
    }
    case 'switch':
      return { text: value ? t('Yes', '是') : t('No', '否'), value: String(!!value) }
    case 'date':
      return { text: value ? fullDayText(value as string) : '' }
    case 'area':
    case 'areaNames':
      return { text: areaFields.map((field) => fields[field] ?? '').join(' ') }
    case 'files':
    case 'pictures':
      return wordless(((value ?? []) as Fields[]).map(({ fileUrl, fileName }) => fileUrl ?? fileName))
    case 'own':
      return row.textOf ? { text: row.textOf(record, t) } : wordless(value)
    default:
      return { text: String(value ?? '') }
  }
}

/** The facts that a record's page shows, row by row, for comparing two versions. */
export const factsOfRows = <R extends object>(rows: RecordRow<R>[], record: R, t: Translate): Fact[] =>
  rows
    .filter((row) => (row.isShown?.(record) ?? true) && !isSecret(row))
    .map((row) => ({ key: row.field, label: t(...row.label), ...reads(row, record, t) }))

/** Whether it is a password or the like, which is neither shown to others nor stored on the device. */
export const isSecret = <R>(row: RecordRow<R>) => row.kind === 'text' && row.type === 'password'
