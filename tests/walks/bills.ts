import { billsOf } from '../../server/sandbox/engine/bills'
import type { BillKind } from '../../server/sandbox/engine/kind'
import { pieceDifferences, overwritten, type Pieces } from '../../server/sandbox/rules/overwrites'
import { piecesBySku } from '../../server/sandbox/rules/stock'
import type { World } from '../../server/sandbox/world'
import { catalogue } from '../../server/sandbox/world/catalogue'
import { goods } from '../../server/sandbox/world/goods'
import { ifPossible, NotNow } from './hands'
import type { Person } from './person'
import { often, seldom, type Step } from './walk'

export interface ShownBill {
  code: string
  /** Pieces by SKU. */
  lines: Pieces
  /** Pieces by SKU and batch: "10103/20260315". */
  batches: Pieces
  /** The screen shows the saved bill: nothing is unsaved, and everything has loaded. */
  isSaved: boolean
}

/** The bill that somebody has open, or nothing. */
export async function readBill(who: Person, world: World): Promise<ShownBill | undefined> {
  const shown = await who.page.evaluate(() => {
    const page = [...document.querySelectorAll('.page')].find((one) => one.checkVisibility())
    const code = page?.querySelector<HTMLElement>('.bill-head strong')?.innerText
    if (!page || !code || document.querySelector('.dialog-mask')) return undefined
    const save = [...page.querySelectorAll<HTMLButtonElement>('.page-foot .btn')].find(
      (button) => button.textContent.trim() === '保存',
    )
    return {
      code,
      // A bill that couldn't be loaded again shows a notice that asks the user to do so.
      isSaved: (!save || save.disabled) && !page.querySelector('.app-notice[role=alert]'),
      lines: [...page.querySelectorAll('.line-sku')].map((line) => ({
        barcode: line.querySelector('.goods-notes span')!.textContent!.trim(),
        batch: line.querySelector<HTMLInputElement>('.line-batch input')?.value ?? '',
        qty:
          line.querySelector<HTMLInputElement>('.stepper input')?.value ??
          [...line.querySelectorAll('.goods > b.num')].at(-1)?.lastChild?.textContent ??
          '',
      })),
    }
  })
  if (!shown) return undefined
  const [lines, batches]: Pieces[] = [{}, {}]
  for (const { barcode, batch, qty } of shown.lines) {
    const { skuId } = catalogue(world).skus.find((sku) => sku.barcode === barcode)!
    const pieces = Number(qty.replace(/[^\d.]/g, ''))
    if (pieces) lines[skuId] = (lines[skuId] ?? 0) + pieces
    if (pieces) batches[`${skuId}/${batch}`] = pieces
  }
  return { ...shown, lines, batches }
}

/** Opens the scan page of a bill. If the bill is full, the app first asks whether its goods are counted anew. */
export async function beginToScan(who: Person) {
  await who.tap('扫描')
  await ifPossible(who.tap(/^(清除并清点|保留 .+件并累加|继续扫描)/, '.dialog-mask button'))
}

/** What anybody may do with an open bill. `codes` are those that the person can scan. */
export const billSteps = (codes: (who: Person) => string[]): Record<string, Step> => ({
  'scans into the bill': async (who) => {
    await beginToScan(who)
    await who.scan(...Array.from({ length: who.dice.number(1, 3) }, () => who.dice.pick(codes(who))))
    who.handedIn = Number(/\d+/.exec(await who.tap(/^确定（/)))
  },
  'does something else with it': async (who) => {
    if (!(await who.sees('.bill-head'))) throw new NotNow()
    await who.tap('更多')
    await who.tap(undefined, '.sheet .btn')
  },
  'confirms what was scanned': (who) => who.tap(/^确定（/),
  'types a quantity': (who) => who.type(who.dice.number(0, 9), '.stepper input'),
  'types a large quantity': seldom((who) => who.type(who.dice.pick([998, 999, 1000]), '.stepper input')),
  'deletes a line': seldom((who) => who.tap(undefined, '.line-delete')),
  saves: often((who) => who.tap('保存')),
  sends: (who) => who.tap('送审', '.page-foot .btn'),
  'takes it back': seldom((who) => who.tap('反送审', '.page-foot .btn')),
  audits: async (who) => {
    await who.tap('审核', '.page-foot .btn')
    if (await who.sees('.sheet')) await who.tap('确定', '.sheet button')
  },
  'takes the audit back': seldom(async (who) => {
    await who.tap('反审核', '.page-foot .btn')
    await ifPossible(who.tap('反审核', '.dialog-mask button'))
  }),
})

/** Opens a page by its address, unless it is open. */
export const opens =
  (address: string): Step =>
  async (who) => {
    if (who.page.url().includes(address) || (await who.sees('.dialog-mask, .sheet-mask'))) throw new NotNow()
    await who.open(address)
  }

/** One side of a kind of bill, and the page on which it is written. */
export interface Side {
  kind: BillKind
  page: string
}

/** Watches what each step does to the bills: what was saved is what the screen shows, and nobody's work is undone unseen. */
export function watchBills(world: World, sides: Side[]) {
  const read = () =>
    new Map(
      sides.flatMap(({ kind, page }) =>
        billsOf(world, kind).map((bill) => [`${bill.billCode} ${page}`, piecesBySku(bill, kind.lines.qty)] as const),
      ),
    )
  const skuOf = (code: string) =>
    (
      catalogue(world).skus.find(({ barcode }) => barcode === code) ??
      goods(world).uniqueCodes.find(({ productUniqueCode }) => productUniqueCode === code)
    )?.skuId
  let before = read()
  /** By person and bill: what was on the screen when nothing was unsaved, and the pieces that were scanned since the last change. */
  const seen = new Map<string, Pieces>()
  const scanned = new Map<string, Pieces>()
  const inHand = new Map<Person, string>()

  return {
    /** Where no bill is on the screen, the person says whose goods are scanned. */
    takes: (who: Person, billCode: string) => void inHand.set(who, billCode),
    async faults(who: Person): Promise<string[]> {
      const now = read()
      const shown = await readBill(who, world)
      const page = who.place()
      const own = `${who.name} ${shown?.code ?? inHand.get(who)}`
      // A person who reads a colleague's change has seen it.
      const [message = ''] = await who.read('.dialog-mask p')
      if (message.includes('刚刚修改')) seen.set(`${own} ${page}`, now.get(`${inHand.get(who)} ${page}`) ?? {})
      for (const code of who.scanned.splice(0)) {
        const skuId = skuOf(code)
        const pieces = scanned.get(own) ?? {}
        if (skuId) scanned.set(own, { ...pieces, [skuId]: (pieces[skuId] ?? 0) + 1 })
      }
      const faults: string[] = []
      for (const [name, saved] of now) {
        const [billCode, side] = name.split(' ')
        const was = before.get(name)
        const isChanged = pieceDifferences(was ?? {}, saved).length > 0
        const added = scanned.get(`${who.name} ${billCode}`) ?? {}
        if (was && isChanged) {
          // Changes that arrived while an answer was late were on the screen, but the walk hasn't read them.
          const known = who.wentOn ? was : (seen.get(`${who.name} ${name}`) ?? {})
          faults.push(...overwritten(was, saved, { seen: known, added }))
          // People know their own changes, even while another page lies over the bill.
          const own = Object.keys({ ...was, ...saved }).map((goods): [string, number] => [
            goods,
            (known[goods] ?? 0) + (saved[goods] ?? 0) - (was[goods] ?? 0),
          ])
          seen.set(`${who.name} ${name}`, Object.fromEntries(own))
        }
        if (isChanged) scanned.delete(`${who.name} ${billCode}`)
        if (shown?.code !== billCode || side !== page) continue
        const differences = pieceDifferences(shown.lines, saved)
        if (isChanged && shown.isSaved) faults.push(...differences)
        // Apart from unsaved entries, the page shows all goods as they are saved.
        const known = seen.get(`${who.name} ${name}`) ?? {}
        const isRead = (goods: string) => shown.isSaved || (shown.lines[goods] ?? 0) === (saved[goods] ?? 0)
        const read = Object.keys({ ...known, ...shown.lines }).map((goods): [string, number] => [
          goods,
          (isRead(goods) ? shown.lines : known)[goods] ?? 0,
        ])
        seen.set(`${who.name} ${name}`, Object.fromEntries(read))
      }
      // Scanned pieces that were handed in are on the bill, or still unsaved, or a message says why not.
      const isOnBill = [...now].some(
        ([name, saved]) => name === `${shown?.code} ${page}` && pieceDifferences(before.get(name) ?? {}, saved).length,
      )
      const [said = ''] = await who.read('.toast')
      if (who.handedIn && shown?.isSaved && !isOnBill && (!said || /已经?保存|成功/.test(said)))
        faults.push(`${shown.code}: ${who.handedIn} pieces were scanned and are gone${said && `, with "${said}"`}`)
      who.handedIn = 0
      if (shown) inHand.set(who, shown.code)
      before = now
      return faults
    },
  }
}

/** Chooses the batches of a line, for as many pieces as it has or for another number. */
export const chooses =
  (isOther: boolean): Step =>
  async (who) => {
    await who.tap(/^(选择)?批次/)
    if (isOther) await who.type(who.dice.number(0, 5), '.stepper input')
    await who.tap('选好了')
    // A number that was typed before, and given up half-way, is still there: the page asks about it.
    who.changedLines = isOther || (await who.sees('.dialog-mask')) ? 1 : 0
  }

/** Goods of two orders are two lines, also in one batch: a change of one line leaves the other alone. */
export function watchOrders(world: World, kinds: BillKind[]) {
  const read = () =>
    new Map(
      kinds.flatMap((kind) =>
        billsOf(world, kind).map(({ billCode, lines }) => {
          const pieces: Pieces = {}
          for (const { skuId, sourceDtlId, sbillNo, sbillSeq, [kind.lines.qty]: qty } of lines) {
            const from = `${skuId} of ${sourceDtlId || `${sbillNo} line ${sbillSeq}`}`
            pieces[from] = (pieces[from] ?? 0) + Number(qty)
          }
          return [billCode, pieces] as const
        }),
      ),
    )
  let before = read()
  return async (who: Person): Promise<string[]> => {
    // Nothing is changed before somebody has agreed to it.
    if (await who.sees('.dialog-mask')) return []
    const now = read()
    const changed = [...now].flatMap(([billCode, pieces]) =>
      Object.entries(before.get(billCode) ?? {})
        .filter(([from, was]) => was !== (pieces[from] ?? 0))
        .map(([from, was]) => `${billCode}: ${pieces[from] ?? 0} in place of ${was} pieces of ${from}`),
    )
    before = now
    const most = who.wentOn ? Infinity : (who.changedLines ?? Infinity)
    who.changedLines = undefined
    return changed.length > most ? [`${changed.join(', ')}: ${most} lines should have changed`] : []
  }
}
