import { expect, test } from 'vitest'
import { isOlder } from './version'

test.each([
  ['1.9.9', '1.10.0', true],
  ['1.2.10', '1.3.0', true],
  ['2.0.0', '1.10.0', false],
  ['2.3.15', '2.3.15', false],
  ['V1.0', '1.0.0', false],
  ['1.0', '1.0.1', true],
  ['1.0.0', '', false],
])('%s is older than %s: %s', (installed, latest, older) => expect(isOlder(installed, latest)).toBe(older))
