import { expect, test } from 'vitest'
import { clientAddress } from './clientAddress'

const whose = clientAddress(['10.0.0.0/8', '2001:db8::/64'])

test.each([
  ['a browser that claims another', '::ffff:192.168.1.7', '1.2.3.4', '192.168.1.7'],
  ['a user behind known proxies', '10.0.0.2', '1.2.3.4, 203.0.113.9, 10.0.0.1', '203.0.113.9'],
  ['a user whose proxy writes the port too', '10.0.0.2', '1.2.3.4, 203.0.113.9:5555, 10.0.0.1:80', '203.0.113.9'],
  ['a user behind proxies with IPv6', '2001:db8::2', '[2001:db8:1::7]:5555, [2001:db8::1]', '2001:db8:1::7'],
  ['a known proxy that names nobody', '10.0.0.2', 'unknown', '10.0.0.2'],
  [
    'a user whom the last proxy doesn’t know, whatever the user claims',
    '10.0.0.2',
    '1.2.3.4, junk, 10.0.0.1',
    '10.0.0.1',
  ],
])('the server finds the address of %s', (_who, connection, forwardedFor, expected) => {
  expect(whose(connection, forwardedFor)).toBe(expected)
})
