import { expect, test } from 'vitest'
import { relayOptions } from './gateways'

const GATEWAY = 'https://erp.test/'
const GATEWAY_HOSTS = 'https://mall.test, https://sso.test'

test('SIGN_IN_HOSTS must name the hosts that get the secret when there are several hosts', () => {
  expect(relayOptions({})).toBeUndefined()
  expect(relayOptions({ GATEWAY, CLIENT_SECRET: 's' })).toMatchObject({
    hosts: ['https://erp.test'],
    signInHosts: undefined,
  })
  expect(relayOptions({ GATEWAY, GATEWAY_HOSTS, CLIENT_SECRET: 's', SIGN_IN_HOSTS: 'https://sso.test' })).toMatchObject(
    {
      hosts: ['https://erp.test', 'https://mall.test', 'https://sso.test'],
      signInHosts: ['https://sso.test'],
    },
  )
  expect(() => relayOptions({ GATEWAY, GATEWAY_HOSTS, CLIENT_SECRET: 's' })).toThrow('SIGN_IN_HOSTS')
})

test('the error about an invalid address names its environment variable', () => {
  expect(() => relayOptions({ GATEWAY: 'erp.test' })).toThrow('GATEWAY: "erp.test"')
  expect(() => relayOptions({ GATEWAY: 'localhost:9000' })).toThrow('GATEWAY: "localhost:9000"')
  expect(() => relayOptions({ GATEWAY, PROXIES: '10.0.0.5, nginx' })).toThrow('PROXIES: "nginx"')
  expect(relayOptions({ GATEWAY, PROXIES: '10.0.0.5, 10.1.0.0/16, ::1' })?.proxies).toHaveLength(3)
})
