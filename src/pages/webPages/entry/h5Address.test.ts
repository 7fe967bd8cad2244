import { afterEach, beforeEach, expect, test } from 'vitest'
import { settings } from '@/api'
import { parseAddress } from '@/platform'
import { h5Address } from './h5Address'
import { storage } from '#test/storage'

beforeEach(() => {
  storage.set('apiUrl', { baseIP: 'https://erp.test' })
  settings.trustedHosts = settings.relayed = ['http://h5.lan']
})
afterEach(() => void (settings.trustedHosts = settings.relayed = []))
const user = { ouId: 3, ouName: '示范 & 零售', ouCode: 'DEMO', userId: 101, userName: '张文', userCode: 'office' }
const address = (query: string) =>
  h5Address(parseAddress(`pages/h5Entry/h5Entry?${query}`).query, { ...user, aliToken: 'Bearer T+1' }, 5)
const src = 'https://erp.test/prod/h5Extend/#/retailData'

test('an H5 page gets its sixteen values in order, each readable as it was', () => {
  const full = address(`src=${src}`)!
  expect(full.startsWith(`${src}?accessToken=Bearer%20T%2B1&ouId=3&`)).toBe(true)
  const pairs = [...new URLSearchParams(full.slice(src.length + 1).replaceAll('+', '%2B'))]
  expect(pairs).toEqual([
    ['accessToken', 'Bearer T+1'],
    ['ouId', '3'],
    ['userId', '101'],
    ['ouName', '示范 & 零售'],
    ['v', '5'],
    ['userName', '张文'],
    ['userCode', 'office'],
    ['role', ''],
    ['ouCode', 'DEMO'],
    ['custId', ''],
    ['ymonth', ''],
    ['contactCode', ''],
    ['customerId', ''],
    ['areaId', ''],
    ['fromAppPage', ''],
    ['source', ''],
  ])
})

test('the opener of an H5 page may pass another organisation and a role', () => {
  const query = new URL(address(`src=${encodeURIComponent(src)}&ouId=9&role=1&title=x`)!.replace('#', '')).searchParams
  expect([query.get('ouId'), query.get('role'), query.get('title')]).toEqual(['9', '1', null])
})

test.each([
  ['another site', 'https://elsewhere.test/'],
  ['a host that only begins like ours', 'https://erp.test.evil.test/'],
  ['a host that is ours for one reader and not for the next', 'https://evil.test\\@erp.test/'],
  ['our host as a user name', 'https://erp.test%5C@evil.test/'],
  ['a host of ours that answers over http', 'http://h5.lan/'],
])('%s learns neither the token nor who the user is', (_case, elsewhere) => {
  const { searchParams } = new URL(address(`src=${elsewhere}`)!)
  expect([...searchParams].filter(([name, value]) => value && name !== 'v')).toEqual([])
})

test.each(['', 'javascript:alert(1)', 'http://erp.test/'])('no H5 page opens for the address "%s"', (src) =>
  expect(address(`src=${src}`)).toBeUndefined(),
)
