import { expect, test } from 'vitest'
import { onlineAddress } from './onlineAddress'

const goods = { mallShopId: 8, shopCode: 'S&1', shopId: 11, barCode: '69', employeeCode: '' }
test.each([
  [
    'https://mall.test/goods?from=till',
    'https://mall.test/goods?from=till&mallShopId=8&shopCode=S%261&shopId=11&barCode=69&employeeCode=',
  ],
  ['javascript:alert(1)', ''],
  ['', ''],
])('the online address for "%s" is "%s"', (baseUrl, address) =>
  expect(onlineAddress({ baseUrl, ...goods })).toBe(address),
)
