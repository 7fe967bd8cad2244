import { expect, test } from 'vitest'
import { merge } from '@/changes'
import { contentOf, submissionOf, type Question } from './decoration'

const form = { propMatReqId: 7, marketingManager: '', consigneePhone: '', formContent: '' }
const answered = (...values: Question['checkValue'][]): Question[] =>
  values.map((checkValue, index) => ({ title: `${index}`, type: 'radio', optionsData: [], checkValue }))

test.each<[string, Question[], Question[], Question[], Question['checkValue'][]]>([
  [
    'two people answer different questions',
    answered('', '', []),
    answered('A', '', []),
    answered('', 'B', ['C']),
    ['A', 'B', ['C']],
  ],
  ['both tick something of the same question', answered(['A']), answered(['A', 'B']), answered(['C']), [['C', 'B']]],
  [
    'the questions have become others',
    answered('', ''),
    answered('A', ''),
    [
      { ...answered('X')[0], title: 'new' },
      { ...answered('Y')[0], title: 'too' },
    ],
    ['A', ''],
  ],
])('answers are merged as expected when %s', (_case, base, mine, now, expected) => {
  const [was, own, there] = [base, mine, now].map((questions) => contentOf(form, questions))
  const { formContent } = submissionOf(merge(was, own, there).record, mine)
  expect((JSON.parse(formContent) as Question[]).map(({ checkValue }) => checkValue)).toEqual(expected)
})
