import { afterEach, beforeEach, expect, test } from 'vitest'
import { parseAddress } from '@/platform'
import { addressIn, safePicture, safeUrl } from './safeUrl'
import { settings } from './settings'
import { storage } from '#test/storage'

beforeEach(() => {
  settings.relayed = ['http://10.0.0.5:8080']
  storage.set('apiUrl', { pictrueIP: 'http://pictures.test' })
})
afterEach(() => void (settings.relayed = []))

test.each([
  ['https://oss.test/a.pdf?Signature=a%2Bb&x=1', 'https://oss.test/a.pdf?Signature=a%2Bb&x=1'],
  ['https://oss.test/合同.pdf', 'https://oss.test/%E5%90%88%E5%90%8C.pdf'],
  ['http://10.0.0.5:8080/report', 'http://10.0.0.5:8080/report'],
  ['http://pictures.test/1.png', 'http://pictures.test/1.png'],
  ['HTTP://Pictures.test:80/1.png', 'http://pictures.test/1.png'],
  ['http://pictures.test.evil.test/1.png', undefined],
  ['http://anywhere.test/', undefined],
  ['java\nscript:alert(1)', undefined],
  ['data:text/html,<script>alert(1)</script>', undefined],
  ['file:///etc/passwd', undefined],
  ['blob:https://app.test/1', undefined],
  ['https://', undefined],
  ['  ', undefined],
  [undefined, undefined],
])('safeUrl turns the address %s into %s', (address, opened) => expect(safeUrl(address)).toBe(opened))

test('a blob opens only where the caller asks for it', () => {
  expect(safeUrl('blob:https://app.test/1', { blob: true })).toBe('blob:https://app.test/1')
})

test("a picture's http address becomes https, except on the tenant's own picture host", () => {
  expect(safePicture('http://faces.test/1.png')).toBe('https://faces.test/1.png')
  expect(safePicture('http://pictures.test/1.png')).toBe('http://pictures.test/1.png')
  expect(safePicture('javascript:alert(1)')).toBeUndefined()
})

test('an encoded address is decoded once, a plain one never', () => {
  const address = 'https://report.test/x?next=%2Fa%3Fb%3D1%26c'
  for (const given of [address, encodeURIComponent(address)]) {
    expect(addressIn(parseAddress(`pages/x?link=${given}`).query, 'link')).toBe(address)
  }
})
