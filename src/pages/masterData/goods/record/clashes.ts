import { pick } from '@/common'
import type { Translate } from '@/api'
import { bothChanged, isSame, keepsMine } from '@/changes'
import { dialogs } from '@/platform'
import { factsOfRows } from '@/records'
import { skuRows } from './skuRows'
import { combinationsOf, keyOf, meant, pricesOf, type Price, type Sku, type Spec, type SpecValue } from './skus'

interface WithSkus extends Record<Price, number | string> {
  productSpec_ChildTable: Spec[]
  sku_ChildTable: Sku[]
  'sku.typed': Record<string, Partial<Sku>>
  'sku.prices': Partial<Record<Price, number>>
  'sku.alike': Price[]
}
const byValues = ({ sku_ChildTable: saved }: WithSkus) =>
  new Map(saved.map((sku) => [keyOf(sku.skuSpecValue_GrandTable), sku]))
const nameOf = (values: SpecValue[]) => values.map(({ specValueName }) => specValueName).join(' / ')

/** What was typed into SKUs that no longer exist because a colleague has meanwhile removed their colour or size. */
function typedIntoGone(merged: WithSkus, shown: WithSkus, t: Translate) {
  const left = new Set(combinationsOf(merged.productSpec_ChildTable).map(keyOf))
  return combinationsOf(shown.productSpec_ChildTable)
    .filter((values) => !left.has(keyOf(values)))
    .flatMap((values) => {
      const typed = meant(merged['sku.typed'][keyOf(values)] ?? {})
      return factsOfRows(skuRows(true), typed as Sku, t)
        .filter(({ key, text }) => key in typed && text)
        .map(({ label, text }) => `${nameOf(values)} ${label} ${text}`)
    })
}

/** The values that the user wants a SKU to have: the prices that all SKUs take from their goods, and what was typed into this one. */
function wantedOf(record: WithSkus, key: string): Record<string, unknown> {
  const own = pricesOf(record)
  const taken = Object.fromEntries(record['sku.alike'].map((field) => [field, own[field]]))
  return { ...taken, ...meant(record['sku.typed'][key] ?? {}) }
}

/**
 * Compares what was typed into SKUs with the saved SKUs, which `merged` has in their present state. If a colleague has
 * meanwhile changed the barcode or price of the same SKU, the user chooses between the two. Returns undefined if the user
 * cancels. `tried` was sent without a response, so saved values that equal it come from this user.
 */
export async function settleSkus<R extends WithSkus>(
  merged: R,
  shown: WithSkus,
  t: Translate,
  tried?: WithSkus,
): Promise<R | undefined> {
  const { 'sku.typed': typed, 'sku.alike': alike, 'sku.prices': ofGoods } = merged
  const keys = Object.keys(typed)
  if (!keys.length && !alike.length) return merged
  const gone = keys.length ? typedIntoGone(merged, shown, t) : []
  const question = {
    title: t('skusGoneMeanwhile', '这些 SKU 已被删除，其中填写的内容不会保存'),
    content: gone.join('\n'),
    confirmText: t('saveTheRest', '保存其他内容'),
  }
  if (gone.length && !(await dialogs.confirm(question))) return undefined
  const [before, now] = [byValues(shown), byValues(merged)]
  const clashes = (alike.length ? [...now.keys()] : keys).flatMap((key) => {
    const sku = now.get(key)
    if (!sku) return []
    const wanted = wantedOf(merged, key)
    const earlier = tried ? wantedOf(tried, key) : {}
    const isOwn = (field: string) => field in earlier && isSame(earlier[field], sku[field])
    /** Whether the SKU has a price of its own, and not that of its goods or the one with which a colleague added it. */
    const hasOwn = (field: string) =>
      field in (typed[key] ?? {}) || (before.has(key) && !isSame(ofGoods[field as Price], sku[field]))
    const both = Object.entries(wanted)
      .filter(([field, own]) => !isSame(before.get(key)?.[field], sku[field]) && !isSame(own, sku[field]))
      .filter(([field]) => !isOwn(field) && hasOwn(field))
      .map(([field]) => field)
    return both.length ? [{ key, sku, wanted, both }] : []
  })
  if (!clashes.length) return merged

  const rows = clashes.flatMap(({ sku, wanted, both }) => {
    const name = nameOf(sku.skuSpecValue_GrandTable)
    const own = factsOfRows(skuRows(true), { ...sku, ...wanted }, t)
    return factsOfRows(skuRows(true), sku, t).flatMap(({ key: field, label, text }, at) =>
      both.includes(field) ? bothChanged(`${name} ${label}`, own[at].text, text, t) : [],
    )
  })
  const isMine = await keepsMine(rows, t)
  if (isMine === undefined) return undefined
  if (isMine) return merged
  const theirs = clashes.map(({ key, sku, both }) => [key, { ...typed[key], ...pick(sku, both) }])
  return { ...merged, 'sku.typed': { ...typed, ...Object.fromEntries(theirs) } }
}
