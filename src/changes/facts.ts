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

export function differences(seenFacts: Fact[], presentFacts: Fact[]): Difference[] {
  const seenByKey = new Map(seenFacts.map((fact) => [fact.key, fact]))
  const presentKeys = new Set(presentFacts.map(({ key }) => key))
  const changed = presentFacts.flatMap(({ text, value = text, ...fact }): Difference[] => {
    const seenFact = seenByKey.get(fact.key)
    // Facts that an earlier version has stored only have a text.
    return seenFact && (seenFact.text === text || seenFact.value === value)
      ? []
      : [{ ...fact, before: seenFact?.text, now: text }]
  })
  const gone = seenFacts
    .filter(({ key }) => !presentKeys.has(key))
    .map(({ text, value: _value, ...fact }) => ({ ...fact, before: text }))
  return [...changed, ...gone]
}

/** The number of differences that are named; the others are only counted. */
const maxNamed = 8

function sentenceOf({ label, before, now, isWordless }: Difference, t: Translate) {
  if (isWordless) return t('isChanged', '{0} 已修改', label)
  if (now === undefined) return t('isGone', '{0} 已删除（{1}）', label, before ?? '')
  if (before === undefined) return t('isNew', '{0} 新增（{1}）', label, now)
  const empty = t('emptyText', '空')
  return `${label} ${before || empty} → ${now || empty}`
}

/** The differences in words, a line each. */
export function sentencesOf(changes: Difference[], t: Translate) {
  const rows = changes.slice(0, maxNamed).map((difference) => sentenceOf(difference, t))
  return changes.length > maxNamed ? [...rows, t('andMoreChanges', '等 {0} 处', changes.length)] : rows
}

/** Shows what somebody else has changed before the user decides. Returns whether to continue nevertheless. */
export const confirmDespiteChanges = (changes: Difference[], step: string, t: Translate) =>
  dialogs.confirm({
    title: t('changedMeanwhile', '内容已有变化'),
    content: [t('changedSinceSeen', '您打开以后，这些内容有改动：'), ...sentencesOf(changes, t)].join('\n'),
    confirmText: t('goOnWithDeed', '仍然{0}', step),
    cancelText: t('lookFirst', '先看一看'),
  })
