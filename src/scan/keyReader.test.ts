import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { KeyReader } from './keyReader'

type Result = [code: string, at: number]
let codes: Result[]
let unfinished: string[]
let field: { value: string }
let reader: KeyReader

beforeEach(() => {
  vi.useFakeTimers()
  codes = []
  unfinished = []
  field = { value: '' }
  reader = new KeyReader(field, {
    splitThreshold: 40,
    bufferTimeout: 500,
    code: (code, at) => codes.push([code, at]),
    unfinished: (text) => unfinished.push(text),
  })
})
afterEach(() => vi.useRealTimers())

const at = (key: string, timeStamp: number, more = {}) => ({
  key,
  timeStamp,
  shiftKey: false,
  ctrlKey: false,
  metaKey: false,
  altKey: false,
  ...more,
})

/** Presses keys with these gaps between them; time continues from one text to the next. */
function type(...steps: (string | number | string[])[]) {
  let time = 1000
  for (const step of steps) {
    if (typeof step === 'number') time += step - 10
    else
      for (const key of step) {
        reader.press(at(key, time))
        time += 10
      }
  }
}
const enter = ['Enter']

test.each<[string, Parameters<typeof type>, Result[]]>([
  ['a burst and Enter are a code', ['aB1', enter], [['ab1', 1030]]],
  ['Tab ends a code too', ['123', ['Tab']], [['123', 1030]]],
  ['a gap of exactly the threshold joins', ['123', 40, '4', enter], [['1234', 1070]]],
  [
    'a longer gap ends the code at its last key',
    ['123', 60, '45', enter],
    [
      ['123', 1020],
      ['45', 1100],
    ],
  ],
  ['control characters vanish', ['01\u001d12\u001e3\u001f', enter], [['01123', 1080]]],
  ['Enter alone is nobody’s code', [enter], []],
  ['digits typed by hand make no codes', ['6', 150, '9', 150, '0', 150, enter], []],
  ['a digit and Enter, however quick, are no code', ['3', enter], []],
  ['a stray key before a scan doesn’t spoil it', ['x', 200, '6901', enter], [['6901', 1240]]],
  ['a late Enter still ends a burst', ['6901', 120, enter], [['6901', 1150]]],
])('codes read from key presses: %s', (_case, keys, expected) => {
  type(...keys)
  expect(codes).toEqual(expected)
})

test("Shift decides the case of a scanned code, and keys with Ctrl, Meta or Alt don't count", () => {
  reader.press(at('a', 1000, { shiftKey: true }))
  reader.press(at('v', 1005, { ctrlKey: true }))
  reader.press(at('B', 1010))
  reader.press(at('Enter', 1020))
  expect(codes).toEqual([['Ab', 1020]])
})

test("a scanner's burst of keys doesn't reach the rest of the page from the second key on", () => {
  expect(['1', '2', 'Enter', 'Enter'].map((key, index) => reader.press(at(key, 1000 + index * 10)))).toEqual([
    false,
    true,
    true,
    false,
  ])
})

test("a burst of keys without Enter is reported as unfinished, but a single key isn't", () => {
  type('123')
  vi.advanceTimersByTime(499)
  expect(unfinished).toEqual([])
  vi.advanceTimersByTime(1)
  expect([unfinished, codes]).toEqual([['123'], []])
  type('4')
  vi.advanceTimersByTime(1000)
  expect(unfinished).toEqual(['123'])
})

test('a busy screen neither splits a code nor loses it', () => {
  type('123')
  // The screen was busy for a second, so the timer fires late, but still before the waiting keys are handled.
  const busy = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)
  vi.advanceTimersByTime(500)
  busy.mockRestore()
  reader.press(at('4', 1030))
  reader.press(at('Enter', 1040))
  expect([codes, unfinished]).toEqual([[['1234', 1040]], []])
})

test.each(['Unidentified', 'Process'])(
  'the typed text counts, and only once, if the device hides the key (%s)',
  (hidden) => {
    ;[...'69012'].forEach((character, index) => {
      const time = 1000 + index * 10
      const shown = index === 3
      reader.press(at(shown ? character : hidden, time))
      // The field may get the character although the key was handled.
      field.value += character
      reader.input({ timeStamp: time })
      reader.release(at(character, time + 1))
    })
    reader.press(at(hidden, 1050))
    reader.release(at('Enter', 1051))
    expect([codes, field.value]).toEqual([[['69012', 1051]], ''])
  },
)

test('two codes that arrive one after the other as text without keys stay two codes', () => {
  for (const [text, timeStamp] of [
    ['6901', 1000],
    ['6902', 1200],
  ] as const) {
    field.value += text
    reader.input({ timeStamp })
  }
  reader.press(at('Enter', 1210))
  expect(codes).toEqual([
    ['6901', 1000],
    ['6902', 1210],
  ])
})

test.each(['Enter', 'NumpadEnter'])(
  'a code comes from the named keys, not from the text an input method makes of them (%s)',
  (end) => {
    const keys = ['KeyK', 'KeyS', 'Digit1', 'Digit2', 'Minus', 'Slash', end]
    const texts = ['k', 'ks', '可是', '可是2', '可是2-', '可是2-、', '可是2-、']
    for (const [index, code] of keys.entries()) {
      const time = 1000 + index * 10
      reader.press(at('Process', time, { code, shiftKey: code === 'KeyS' }))
      field.value = texts[index]
      reader.input({ timeStamp: time })
      reader.release(at('x', time + 1))
    }
    expect([codes, field.value]).toEqual([[['kS12-/', 1060]], ''])
  },
)
