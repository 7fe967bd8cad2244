import type { Translate } from '@/api'
import { dialogs } from '@/platform'

/**
 * One value that a page shows: its key, its label there, and its text. Dates include their year: without it their text
 * would change on New Year's Day.
 */
export interface Fact {
  key: string
  label: string
  text: string
  /** Compared in place of the text, which may be in another language by now. */
  value?: string
  /** The text only tells one value from another, such as the ids of an area. */
  isWordless?: boolean
}

/** A fact whose text has changed. If it wasn't shown before, or isn't any more, it has no text on that side. */
export interface Difference extends Omit<Fact, 'text' | 'value'> {
  before?: string
  now?: string
}

export function differences(seen: Fact[], now: Fact[]): Difference[] {
  const before = new Map(seen.map((fact) => [fact.key, fact]))
  const after = new Set(now.map(({ key }) => key))
  const changed = now.flatMap(({ text, value = text, ...fact }): Difference[] => {
    const was = before.get(fact.key)
    // Facts that an earlier version has stored only have a text.
    return was && (was.text === text || was.value === value) ? [] : [{ ...fact, before: was?.text, now: text }]
  })
  const gone = seen
    .filter(({ key }) => !after.has(key))
    .map(({ text, value: _value, ...fact }) => ({ ...fact, before: text }))
  return [...changed, ...gone]
}

/** The number of differences that are named; the others are only counted. */
const named = 8

function sentenceOf({ label, before, now, isWordless }: Difference, t: Translate) {
  if (isWordless) return t('isChanged', '{0} 已修改', label)
  if (now === undefined) return t('isGone', '{0} 已删除（{1}）', label, before ?? '')
  if (before === undefined) return t('isNew', '{0} 新增（{1}）', label, now)
  const empty = t('emptyText', '空')
  return `${label} ${before || empty} → ${now || empty}`
}

/** The differences in words, a line each. */
export function sentencesOf(found: Difference[], t: Translate) {
  const rows = found.slice(0, named).map((difference) => sentenceOf(difference, t))
  return found.length > named ? [...rows, t('andMoreChanges', '等 {0} 处', found.length)] : rows
}

/** Shows what somebody else has changed before the user decides. Returns whether to continue nevertheless. */
export const acceptChanges = (found: Difference[], step: string, t: Translate) =>
  dialogs.confirm({
    title: t('changedMeanwhile', '内容已有变化'),
    content: [t('changedSinceSeen', '您打开以后，这些内容有改动：'), ...sentencesOf(found, t)].join('\n'),
    confirmText: t('goOnWithDeed', '仍然{0}', step),
    cancelText: t('lookFirst', '先看一看'),
  })
