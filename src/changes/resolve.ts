import type { Translate } from '@/api'
import { dialogs } from '@/platform'
import { differences, type Fact } from './facts'
import { merge } from './merge'

interface Merging<R> {
  /** The record as the user was shown it, as the user has typed it, and as it is by now. */
  shown: R
  typed: R
  now: R
  /** Fields that were set together. */
  together: string[][]
  factsOf: (record: R) => Fact[]
  t: Translate
}

/** What a user and a colleague have both changed, in words: a field, what the user has typed, and how it reads by now. */
export const bothChangedText = (label: string, own: string | undefined, now: string | undefined, t: Translate) =>
  t('bothChanged', '{0}：您填写 {1}，现在是 {2}', label, own || t('emptyText', '空'), now || t('emptyText', '空'))

/** Asks whether to keep the user's own values there. Returns nothing if the user goes back. */
export const wantsOwnValues = (rows: string[], t: Translate) =>
  dialogs.choose({
    title: t('changedByBoth', '别人也修改了这些内容'),
    content: rows.join('\n'),
    confirmText: t('keepMine', '用我填写的'),
    cancelText: t('keepTheirs', '保留现在的'),
  })

/**
 * Puts the user's changes over the present record. Where a colleague has changed the same, the user sees both and
 * chooses. Returns nothing if the user goes back: then nothing may be sent.
 */
export async function resolve<R extends object>({
  shown,
  typed,
  now,
  together,
  factsOf,
  t,
}: Merging<R>): Promise<R | undefined> {
  const { record, conflicts } = merge(shown, typed, now, together)
  const fields = conflicts.flat()
  const clashes = differences(factsOf(now), factsOf(record)).filter(({ key }) => fields.includes(key))
  if (!clashes.length) return record
  const rows = clashes.map(({ label, before, now: ownText, isWordless }) =>
    isWordless ? label : bothChangedText(label, ownText, before, t),
  )
  const keepsOwn = await wantsOwnValues(rows, t)
  if (keepsOwn === undefined) return undefined
  return keepsOwn ? record : merge(shown, typed, now, together, fields).record
}
