import { expect, test } from 'vitest'
import { wording } from '@/platform'
import { state } from '@/store'
import { translateUsualWords } from './usualWords'

translateUsualWords()

test.each([
  ['取消', 'Cancel this'],
  ['缺纸', 'No paper'],
  ['没有人翻译过', '没有人翻译过'],
  // Translated where it was said.
  ['Withdrawn', 'Withdrawn'],
])('%s is said as %s', (text, said) => {
  Object.assign(state, { HomePageAPPLanguage: { Cancel: 'Cancel this', 缺纸: 'No paper', Withdrawn: 'Paid out' } })
  expect(wording.value(text)).toBe(said)
})
