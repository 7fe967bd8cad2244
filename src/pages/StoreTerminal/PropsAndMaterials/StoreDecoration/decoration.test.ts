import { expect, test } from 'vitest'
import { answersOver, type Question } from './decoration'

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
  ['both answer the same one: the last counts', answered(''), answered('A'), answered('B'), ['A']],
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
])('%s', (_case, base, mine, now, expected) =>
  expect(answersOver(base, mine, now).map(({ checkValue }) => checkValue)).toEqual(expected),
)
