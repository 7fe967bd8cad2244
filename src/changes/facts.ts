import type { Translate } from '@/api'
import { dialogs } from '@/platform'

/**
 * One thing that a page shows: what it is, how it is called there, and how it reads. Dates have their year: without it they would
 * read otherwise on New Year's Day.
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

/** A fact that reads otherwise than before. If it was not shown then, or isn't any more, it has no text on that side. */
export interface Difference extends Omit<Fact, 'text' | 'value'> {
  before?: string
  now?: string
}

export function differences(seen: Fact[], now: Fact[]): Difference[] {
  const before = new Map(seen.map((fact) => [fact.key, fact]))
  const after = new Set(now.map(({ key }) => key))
  const changed = now.flatMap(({ text, value = text, ...fact }): Difference[] => {
    const was = before.get(fact.key)
    // What an earlier version has stored has a text alone.
    return was && (was.text === text || was.value === value) ? [] : [{ ...fact, before: was?.text, now: text }]
  })
  const gone = seen
    .filter(({ key }) => !after.has(key))
    .map(({ text, value: _value, ...fact }) => ({ ...fact, before: text }))
  return [...changed, ...gone]
}

/** As many are named; the others are only counted. */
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

/** Somebody has changed what the user is about to decide on. The user reads what differs, and may go on all the same. */
export const acceptChanges = (found: Difference[], step: string, t: Translate) =>
  dialogs.confirm({
    title: t('changedMeanwhile', '内容已有变化'),
    content: [t('changedSinceSeen', '您打开以后，这些内容有改动：'), ...sentencesOf(found, t)].join('\n'),
    confirmText: t('goOnWithDeed', '仍然{0}', step),
    cancelText: t('lookFirst', '先看一看'),
  })
