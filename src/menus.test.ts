import { expect, test, vi } from 'vitest'
import { functionsOf, type ModuleNode } from '@/components'
import { looksOf } from '@/components/functions'
import { canOpenEntry } from '@/components/openEntry'
import { guide } from '@/guider/guide'
import { codeOf, guiderFunctions } from '@/guider/menu'
import { registerAllPages } from '@/routes'
import { chainMenusOf, webPageOf } from '../server/sandbox/chain/menus'
import type { Account } from '../server/sandbox/world/people'
import { moduleTree } from '../server/sandbox/world/modules'
import { functionArray } from './pages/masterData/tiles'
import { entries, groups } from './pages/reports/biMenu/entries'
import { functions } from './pages/finance/home/functions'
import { functionArray as subApps } from './pages/home/subApps'
import { sections } from './pages/till/cashier/otherFunctions'

registerAllPages()
vi.spyOn(guide, 'can').mockReturnValue(true)

const shown = (nodes: ModuleNode[]) =>
  nodes
    .flatMap(functionsOf)
    .map(({ moduleCode }) => moduleCode)
    .filter((code) => canOpenEntry(webPageOf(code, 'https://chain.test') || {}, code))

/** Codes that are in the same menu, or on the same card of it. */
const menus: Record<string, string[]> = {
  launcher: subApps.map(({ systemCode }) => systemCode),
  ...Object.fromEntries(moduleTree().map((system) => [system.moduleCode, shown(system.childNodes)])),
  ...Object.fromEntries(
    chainMenusOf({ hasChainMenus: true } as Account, '').map(({ name, menus: found }) => [
      name,
      // Nobody may open the entry `notAllowed`.
      found.map(({ moduleCode }) => moduleCode).filter((code) => code !== 'notAllowed'),
    ]),
  ),
  ...Object.fromEntries(
    groups.map(({ code }) => [code, entries.filter(({ group }) => group === code).map(({ systemCode }) => systemCode)]),
  ),
  finance: functions.flatMap(({ codes, free = [] }) => [...codes, ...free.map(({ name }) => name[0])]),
  masterData: functionArray.map(({ name }) => name[0]),
  till: sections.flatMap(({ tiles }) => tiles.map(({ text }) => text[0])),
  guider: guiderFunctions().map(codeOf),
}

test('each function of a menu has a picture of its own', () => {
  const lacking = Object.entries(menus).map(([menu, codes]) => {
    const pictures = codes.map((code) => looksOf(code)?.picture)
    return [menu, codes.filter((_, index) => !pictures[index] || pictures.indexOf(pictures[index]) < index)] as const
  })
  expect(Object.fromEntries(lacking.filter(([, codes]) => codes.length))).toEqual({})
})
