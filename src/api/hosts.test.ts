import { afterEach, expect, test } from 'vitest'
import { pictureUrl } from './environment'
import { foreignHost, mayReceiveToken, reachable } from './hosts'
import { settings } from './settings'
import { storage } from '#test/storage'

afterEach(() => void (settings.relayed = []))

test.each([
  ['https://erp.test/basicdata/Get?id=3', '/relay/1/basicdata/Get?id=3'],
  ['HTTPS://ERP.Test:443/basicdata/Get?host=erp.test', '/relay/1/basicdata/Get?host=erp.test'],
  ['https://erp.test//elsewhere.test/x', '/relay/1//elsewhere.test/x'],
  ['https://erp.test:8443/basicdata/Get', 'https://erp.test:8443/basicdata/Get'],
  ['/settings.json', '/settings.json'],
])('a request to %s is sent to %s', (address, asked) => {
  settings.relayed = ['https://chain.test', 'https://ERP.test/']
  expect(reachable(address)).toBe(asked)
})

test("the tenant's host gets the token however its address is written, and similar hosts don't", () => {
  storage.set('apiUrl', { baseIP: 'https://ERP.test:443' })
  expect(
    ['https://erp.test/x', 'https://erp.test.evil.test/x', 'http://erp.test/x'].map((address) =>
      mayReceiveToken(address),
    ),
  ).toEqual([true, false, false])
})

test('a website’s host is shown to the user, unless it is the app’s or the tenant’s', () => {
  storage.set('apiUrl', { baseIP: 'https://erp.test', pictrueIP: 'http://pictures.test' })
  const addresses = [
    '/legal/a.html',
    'https://erp.test/x',
    'http://pictures.test/1.png',
    'https://erp.test@evil.test/x',
  ]
  expect(addresses.map(foreignHost)).toEqual([undefined, undefined, undefined, 'evil.test'])
})

test('the address of a stored file contains its whole name', () => {
  storage.set('apiUrl', { pictrueIP: 'http://pictures.test' })
  const path = 'files/7/100%棉 #2.jpg'
  expect(decodeURIComponent(new URL(pictureUrl(path)).pathname)).toBe(`/${path}`)
  expect(pictureUrl('/a%20b.png')).toBe('http://pictures.test/a%20b.png')
})
