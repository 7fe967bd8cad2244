import { hasBatches } from '../../server/sandbox/engine/codes'
import type { Bill, BillKind, Code } from '../../server/sandbox/engine/kind'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { Disk, openWindow, useDriver } from '#test/localDatabase'
import type { Clerk } from './clerk'
import type { Result } from './pairs'

/** Gives the app a local database. It is opened in advance, since nothing else on a page takes real time. */
export async function openDisk(disk = new Disk()) {
  const driver = openWindow(disk)
  useDriver(driver)
  await driver.run('first', [])
}

/** Confirms any dialog, and closes whatever has opened. */
export const answers = (who: Clerk) => who.answer('.dialog-mask button:last-of-type', '.sheet > header button')

export const skuOf = ({ world }: Clerk, skuId: number) => catalogue(world).sku(skuId)
/** The code that a scanner reads on a label. */
export const labelOf = (who: Clerk, skuId: number, batchNo: string) =>
  skuOf(who, skuId).barcode + (hasBatches(who.world, skuId) ? batchNo : '')
export const times = (count: number, code: string) => Array<string>(count).fill(code)

/** The bill in the books, in words. */
export function inWords(
  { world }: Clerk,
  { header, lines: { qty, batch, codes }, status }: BillKind,
  bill: Bill,
): Result {
  const words: Result = { status: bill[status] }
  for (const name of Object.keys(header))
    if (!/date/i.test(name) && !Array.isArray(bill[name])) words[name] = JSON.stringify(bill[name])
  for (const line of bill.lines) {
    const { productName, specName } = catalogue(world).sku(line.skuId)
    const name = [productName, specName, line[batch]].join(' ')
    const add = (what: string, more: number) => (words[what] = Number(words[what] ?? 0) + more)
    add(name, Number(line[qty] ?? 0))
    add(`amount of ${name}`, Number(line.taxSettlementAmount ?? 0))
    for (const { productUniqueCode } of (line[codes] ?? []) as Code[]) add(productUniqueCode, 1)
  }
  return words
}
