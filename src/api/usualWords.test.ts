import { expect, test } from 'vitest'
import { wording, type Said } from '@/platform'
import { state } from '@/store'
import { translateUsualWords } from './usualWords'

translateUsualWords()

test.each<[Said | undefined, string]>([
  [undefined, ''],
  ['取消', 'Cancel this'],
  ['缺纸', 'No paper'],
  ['没有人翻译过', '没有人翻译过'],
  [['pcOff', '电脑 {0} 没有回应', 'PC 1'], 'PC 1 is off'],
  [['inNoPack', '电脑 {0} 没有回应', 'PC 1'], '电脑 PC 1 没有回应'],
  // Already translated when it was passed on.
  ['Withdrawn', 'Withdrawn'],
])('the text %s is shown as %s', (text, said) => {
  const HomePageAPPLanguage = { Cancel: 'Cancel this', 缺纸: 'No paper', Withdrawn: 'Paid out', pcOff: '{0} is off' }
  Object.assign(state, { HomePageAPPLanguage })
  expect(wording.value(text)).toBe(said)
})
