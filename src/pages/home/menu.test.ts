import { expect, test } from 'vitest'
import type { ModuleNode } from '@/components/moduleTree'
import { allowedVerifications } from '@/writeOff'
import { allowedSubApps, moduleGroups, reordered, systemsOfRow } from './menu'

const node = (moduleCode: string, systemId: number, ...childNodes: ModuleNode[]): ModuleNode => ({
  id: 1,
  moduleCode,
  moduleName: `«${moduleCode}»`,
  systemId,
  childNodes,
})
const t = (_key: string, fallback: string) => fallback

test('sub-apps need their module at the top of the tree, and BI is never one of them', () => {
  const tree = [node('APPBI', 35), node('Report', 37), node('MPOS', 23), node('x', 22, node('ShopTools', 22))]
  expect(allowedSubApps(tree).map((app) => app.applyName)).toEqual(['POS', '查询'])
})

test('functions at any depth stand in the groups of their system; the guide has one entry', () => {
  const tree = [
    node(
      'ShopTools',
      22,
      node('in', 22, node('receipt', 22), node('scan', 22, node('scanIn', 22))),
      node('single', 22),
      node('other', 22),
    ),
    node('guider', 20, node('a', 20), node('b', 20)),
  ]
  const shown = (systemId: number) =>
    moduleGroups(tree, systemId, t).map((group) => [group.moduleName, ...group.functions.map((one) => one.moduleCode)])
  expect(shown(22)).toEqual([
    ['«in»', 'receipt', 'scanIn'],
    ['', 'single', 'other'],
  ])
  expect(shown(20)).toEqual([['导购首页', 'guider']])
  expect(shown(99)).toEqual([])
})

test('verification types come from the first group only, in a fixed order, with the tree’s names', () => {
  const types = node(
    'UseScanVerificationApp',
    23,
    node('MedalBenefitApp', 23),
    node('other', 23),
    node('ReservationShopApp', 23),
  )
  expect(allowedVerifications([node('MPOS', 23, node('sale', 23, types)), node('x', 22, node('y', 22))])).toEqual([
    { name: '«ReservationShopApp»', moduleCode: 'ReservationShopApp', type: 10 },
    { name: '«MedalBenefitApp»', moduleCode: 'MedalBenefitApp', type: 3 },
  ])
  expect(allowedVerifications([node('MPOS', 23, node('sale', 23), node('later', 23, types))])).toBeUndefined()
})

test('a new order of the systems is numbered from 1, and those not shown keep their places', () => {
  const all = [23, 35, 22, 36, 37].map((systemId, index) => ({ systemId, seq: index + 1 }))
  const row = systemsOfRow(all)
  expect(row.map((system) => system.systemId)).toEqual([23, 22, 36, 37])
  expect(reordered(row, [37, 23, 22])).toEqual([
    { systemId: 37, seq: 1 },
    { systemId: 23, seq: 2 },
    { systemId: 36, seq: 3 },
    { systemId: 22, seq: 4 },
  ])
})
