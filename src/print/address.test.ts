import { afterEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { addressFault, isAddress, serviceAddress } from './address'

const usual = settings.printService
afterEach(() => {
  settings.printService = usual
  vi.unstubAllGlobals()
})

test("the print service's address combines the pattern with the PC, whose own port wins", () => {
  expect([' 10.0.0.5 ', '10.0.0.5:9000', ''].map(serviceAddress)).toEqual([
    'ws://10.0.0.5:8000/c_webskt/',
    'ws://10.0.0.5:9000/c_webskt/',
    'ws://:8000/c_webskt/',
  ])
  settings.printService = 'wss://{host}/print'
  expect(['pc.shop', 'pc.shop:8443'].map(serviceAddress)).toEqual(['wss://pc.shop/print', 'wss://pc.shop:8443/print'])
})

test.each([
  ['10.0.0.5', true],
  [' pc-2.shop:9000 ', true],
  ['[fe80::1]', true],
  ['10.0.0', false],
  ['10.0.0.256', false],
  ['收银台电脑', false],
  ['http://10.0.0.5/', false],
])('%s can be an address: %s', (host, answer) => expect(isAddress(host)).toBe(answer))

test('a page that came over https knows beforehand which PC it can’t reach', () => {
  vi.stubGlobal('location', { protocol: 'https:' })
  expect([addressFault('10.0.0.5'), addressFault('localhost:8000')]).toEqual([
    expect.stringContaining('https'),
    undefined,
  ])
  settings.printService = 'wss://{host}:8443/print'
  expect(addressFault('10.0.0.5')).toBeUndefined()
})
