import type { ProductSku } from '@/pos/stock'

/** Chosen values, by the code of their specification. */
export type Choice = Record<string, string>

const valuesOf = (sku: ProductSku) => sku.skuSpecValue_GrandTable ?? []
const fits = (sku: ProductSku, choice: Choice) =>
  valuesOf(sku).every(({ specId_SpecCode: code, specValueCode }) => !choice[code] || choice[code] === specValueCode)

export interface SpecGroup {
  code: string
  name: string
  values: {
    code: string
    name: string
    isSelect: boolean
    /** Sold out together with the other choices. */ isGone: boolean
    /** No SKU has this value together with the other choices. */ isMissing: boolean
  }[]
}

/** The specifications as tags to choose from. */
export function specGroups(skus: ProductSku[], choice: Choice): SpecGroup[] {
  const groups = new Map<string, SpecGroup>()
  for (const spec of skus.flatMap(valuesOf)) {
    const { specId_SpecCode: code, specId_SpecName: name, specValueCode, specValueName } = spec
    const group = groups.get(code) ?? groups.set(code, { code, name, values: [] }).get(code)!
    if (group.values.some((value) => value.code === specValueCode)) continue
    const those = skus.filter((sku) => fits(sku, { ...choice, [code]: specValueCode }))
    group.values.push({
      code: specValueCode,
      name: specValueName,
      isSelect: choice[code] === specValueCode,
      isMissing: !those.length,
      isGone: those.every((sku) => sku.left !== undefined && sku.left <= 0),
    })
  }
  return [...groups.values()]
}

/** The chosen SKU, once the choice is complete. */
export function chosenSku(skus: ProductSku[], choice: Choice) {
  const found = skus.filter((sku) => fits(sku, choice))
  return found.length === 1 ? found[0] : undefined
}

/** Chooses a value. If no SKU has it together with the other choices, these are dropped. */
export function choose(skus: ProductSku[], choice: Choice, code: string, value: string): Choice {
  const next = { ...choice, [code]: value }
  return skus.some((sku) => fits(sku, next)) ? next : { [code]: value }
}

/** A specification with only one value is chosen automatically. */
export const begun = (skus: ProductSku[]): Choice =>
  Object.fromEntries(
    specGroups(skus, {})
      .filter(({ values }) => values.length === 1)
      .map(({ code, values }) => [code, values[0].code]),
  )
