import { beforeEach, expect, test } from 'vitest'
import { parseAddress, storage } from '@/platform'
import { linkAddress } from './linkAddress'

beforeEach(() => storage.set('apiUrl', { baseIP: 'https://erp.test' }))

test.each([
  ['link=https://erp.test/report?id=5&userId=7', 'https://erp.test/report?id=5&userId=7&token=T&t=5'],
  ['color=%23fff&link=https://erp.test/report&title=%E6%8A%A5', 'https://erp.test/report?color=%23fff&title=%E6%8A%A5&token=T&t=5'],
  ['link=https://erp.test/report', 'https://erp.test/report?token=T&t=5'],
  ['link=https://elsewhere.test/a&userId=7', 'https://elsewhere.test/a?userId=7&t=5'],
  ['link=javascript:alert(1)', undefined],
  ['userId=7', undefined],
])('%s opens %s', (query, address) => expect(linkAddress(parseAddress(`pages/x?${query}`).query, 'T', 5)).toBe(address))
