import { afterEach, expect, test } from 'vitest'
import { reportCutPastes } from './cutPastes'
import { hideToast, shownToast } from './toast'

reportCutPastes()
afterEach(hideToast)

test.each([
  ['fits', 'abc', 0, '12', false],
  ['is too long', 'abc', 0, '123', true],
  ['replaces the selected part', 'abcde', 3, '123', false],
  ['has Windows line ends', 'abc', 0, '\r\n1', false],
])(
  'a text that %s is pasted into a field of five letters, and the user is told if it is cut',
  (_case, value, chosen, text, isCut) => {
    const field = document.createElement('textarea')
    Object.assign(field, { maxLength: 5, value })
    document.body.append(field)
    field.setSelectionRange(0, chosen)
    const paste = new Event('paste', { bubbles: true })
    Object.assign(paste, { clipboardData: { getData: () => text } })
    field.dispatchEvent(paste)
    expect(!!shownToast.now).toBe(isCut)
    field.remove()
  },
)
