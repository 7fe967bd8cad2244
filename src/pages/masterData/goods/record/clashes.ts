import { pick } from '@/common'
import type { Translate } from '@/api'
import { bothChangedText, isSame, wantsOwnValues } from '@/changes'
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
const skusByKey = ({ sku_ChildTable: saved }: WithSkus) =>
  new Map(saved.map((sku) => [keyOf(sku.skuSpecValue_GrandTable), sku]))
const nameOf = (values: SpecValue[]) => values.map(({ specValueName }) => specValueName).join(' / ')

/** What was typed into SKUs that no longer exist because a colleague has meanwhile removed their colour or size. */
function findLostEntries(merged: WithSkus, formRecord: WithSkus, t: Translate) {
  const remainingKeys = new Set(combinationsOf(merged.productSpec_ChildTable).map(keyOf))
  return combinationsOf(formRecord.productSpec_ChildTable)
    .filter((values) => !remainingKeys.has(keyOf(values)))
    .flatMap((values) => {
      const typedFields = meant(merged['sku.typed'][keyOf(values)] ?? {})
      return factsOfRows(skuRows(true), typedFields as Sku, t)
        .filter(({ key, text }) => key in typedFields && text)
        .map(({ label, text }) => `${nameOf(values)} ${label} ${text}`)
    })
}

/** The values that the user wants a SKU to have: the prices that all SKUs take from their goods, and what was typed into this one. */
function wantedOf(record: WithSkus, key: string): Record<string, unknown> {
  const goodsPrices = pricesOf(record)
  const takenPrices = Object.fromEntries(record['sku.alike'].map((field) => [field, goodsPrices[field]]))
  return { ...takenPrices, ...meant(record['sku.typed'][key] ?? {}) }
}

/**
 * Compares what was typed into SKUs with the saved SKUs, which `merged` has in their present state. If a colleague has
 * meanwhile changed the barcode or price of the same SKU, the user chooses between the two. Returns undefined if the user
 * cancels. `tried` was sent without a response, so saved values that equal it come from this user.
 */
export async function settleSkus<R extends WithSkus>(
  merged: R,
  formRecord: WithSkus,
  t: Translate,
  tried?: WithSkus,
): Promise<R | undefined> {
  const { 'sku.typed': typedByKey, 'sku.alike': alike, 'sku.prices': savedGoodsPrices } = merged
  const keys = Object.keys(typedByKey)
  if (!keys.length && !alike.length) return merged
  const lostEntries = keys.length ? findLostEntries(merged, formRecord, t) : []
  const question = {
    title: t('skusGoneMeanwhile', '这些 SKU 已被删除，其中填写的内容不会保存'),
    content: lostEntries.join('\n'),
    confirmText: t('saveTheRest', '保存其他内容'),
  }
  if (lostEntries.length && !(await dialogs.confirm(question))) return undefined
  const [loadedByKey, savedByKey] = [skusByKey(formRecord), skusByKey(merged)]
  const clashes = (alike.length ? [...savedByKey.keys()] : keys).flatMap((key) => {
    const sku = savedByKey.get(key)
    if (!sku) return []
    const wanted = wantedOf(merged, key)
    const triedFields = tried ? wantedOf(tried, key) : {}
    const isOwnChange = (field: string) => field in triedFields && isSame(triedFields[field], sku[field])
    /** Whether the SKU has a price of its own, and not that of its goods or the one with which a colleague added it. */
    const hasOwn = (field: string) =>
      field in (typedByKey[key] ?? {}) ||
      (loadedByKey.has(key) && !isSame(savedGoodsPrices[field as Price], sku[field]))
    const clashingFields = Object.entries(wanted)
      .filter(([field, value]) => !isSame(loadedByKey.get(key)?.[field], sku[field]) && !isSame(value, sku[field]))
      .filter(([field]) => !isOwnChange(field) && hasOwn(field))
      .map(([field]) => field)
    return clashingFields.length ? [{ key, sku, wanted, both: clashingFields }] : []
  })
  if (!clashes.length) return merged

  const rows = clashes.flatMap(({ sku, wanted, both: clashingFields }) => {
    const name = nameOf(sku.skuSpecValue_GrandTable)
    const wantedFacts = factsOfRows(skuRows(true), { ...sku, ...wanted }, t)
    return factsOfRows(skuRows(true), sku, t).flatMap(({ key: field, label, text }, at) =>
      clashingFields.includes(field) ? bothChangedText(`${name} ${label}`, wantedFacts[at].text, text, t) : [],
    )
  })
  const isMine = await wantsOwnValues(rows, t)
  if (isMine === undefined) return undefined
  if (isMine) return merged
  const theirs = clashes.map(({ key, sku, both }) => [key, { ...typedByKey[key], ...pick(sku, both) }])
  return { ...merged, 'sku.typed': { ...typedByKey, ...Object.fromEntries(theirs) } }
}
