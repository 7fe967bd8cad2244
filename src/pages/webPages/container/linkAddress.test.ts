import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { parseAddress } from '@/platform'
import { canStandHere, linkAddress } from './linkAddress'
import { storage } from '#test/storage'

beforeEach(() => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  settings.trustedHosts = settings.relayed = ['http://report.lan:8075']
})
afterEach(() => vi.unstubAllGlobals())

test.each([
  ['link=https://erp.test/report?id=5&userId=7', 'https://erp.test/report?id=5&userId=7&token=T&t=5'],
  [
    'color=%23fff&link=https://erp.test/report&title=%E6%8A%A5',
    'https://erp.test/report?color=%23fff&title=%E6%8A%A5&token=T&t=5',
  ],
  ['link=https://erp.test/report', 'https://erp.test/report?token=T&t=5'],
  ['link=https://elsewhere.test/a&userId=7', 'https://elsewhere.test/a?userId=7&t=5'],
  ['link=http://report.lan:8075/a&userId=7', 'http://report.lan:8075/a?userId=7&t=5'],
  ['link=javascript:alert(1)', undefined],
  ['link=data:text/html,x', undefined],
  ['userId=7', undefined],
])('a web page with the query %s opens the address %s', (query, address) =>
  expect(linkAddress(parseAddress(`pages/x?${query}`).query, 'T', 5)).toBe(address),
)

test.each([
  ['https:', 'https://report.test/', true],
  ['https:', 'http://report.lan:8075/', false],
  ['http:', 'http://report.lan:8075/', true],
])('an app served over %s can show %s inside: %s', (protocol, address, can) => {
  vi.stubGlobal('location', { protocol })
  expect(canStandHere(address)).toBe(can)
})
