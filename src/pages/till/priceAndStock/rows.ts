import { reactive, type Ref } from 'vue'
import type { LabelRow } from '@/print'

/** Goods with their prices in a shop, as the price list has them. −1 says that there is no such price. */
export interface PriceRow {
  productCode: string
  barcode: string
  productName: string
  retailPrice: number
  npPrice: number
  vipPrice: number
  minSize?: string
  maxSize?: string
  propertys?: { propertyId_PropertyCode: string; propertyValueName?: string }[] | null
  specValues?: { specId_SpecCode: string; specValueName?: string }[] | null
  /** How many labels are to be printed. */
  printNum?: number
}

/** The pieces that the shop has of one colour and size, and where they lie. */
export interface StockLine {
  color?: string
  sizeName?: string
  qty: number
  locationName?: string
}

const priceOf = (price: number) => (price === -1 || price == null ? undefined : price)

export const pricesOf = ({ retailPrice, npPrice, vipPrice }: PriceRow) => ({
  retailPrice: priceOf(retailPrice),
  npPrice: priceOf(npPrice),
  vipPrice: priceOf(vipPrice),
})

/** A row as the page shows it: ticked for its labels or not, its stock closed. */
export const shownRow = (row: PriceRow, hasSizes: Ref<boolean>, checked: boolean) =>
  reactive({
    ...row,
    ...pricesOf(row),
    /** The sizes on sale, where the chain wants them named. */
    get sellSize() {
      return hasSizes.value ? `${row.minSize ?? ''}~${row.maxSize ?? ''}` : '~'
    },
    printNum: Number(row.printNum) || 1,
    onlyShowHide: false,
    checked,
    Dtls: undefined as (StockLine & { locationNameData: string[] })[] | undefined,
  })
export type ShownRow = ReturnType<typeof shownRow>

export const specOf = ({ specValues }: Pick<PriceRow, 'specValues'>) =>
  (specValues ?? []).flatMap(({ specValueName }) => specValueName || []).join(' / ')

type Goods = Pick<PriceRow, 'productCode' | 'barcode' | 'specValues'>
export const isSame = (one: Goods, other: Goods) =>
  one.productCode === other.productCode && one.barcode === other.barcode && specOf(one) === specOf(other)

/** A label's design names properties, colours and sizes by their codes. */
export const labelOf = ({
  propertys,
  specValues,
  printNum,
  onlyShowHide: _open,
  checked: _checked,
  Dtls: _stock,
  ...row
}: ShownRow): LabelRow => ({
  data: {
    ...row,
    ...Object.fromEntries(
      (propertys ?? []).map(({ propertyId_PropertyCode, propertyValueName }) => [
        propertyId_PropertyCode,
        propertyValueName ?? '',
      ]),
    ),
    ...Object.fromEntries(
      (specValues ?? []).map(({ specId_SpecCode, specValueName }) => [specId_SpecCode, specValueName ?? '']),
    ),
  },
  qty: printNum,
})

/** One code a line. Commas directly before or after a line break are dropped; all others belong to their code. */
export const codesIn = (text: string) =>
  text
    .replace(/,*\r?\n,*/g, '\n')
    .split('\n')
    .map((code) => code.trim())
    .filter(Boolean)

/** The stock by colour: the row's own first, the others in the back end's order. */
export function stockByColour({ Dtls, specValues }: Pick<ShownRow, 'Dtls' | 'specValues'>) {
  const colours = new Map<string, NonNullable<typeof Dtls>>()
  for (const line of Dtls ?? []) colours.set(line.color ?? '', [...(colours.get(line.color ?? '') ?? []), line])
  const isOwn = ([colour]: [string, unknown]) =>
    Number(!!specValues?.some(({ specValueName }) => specValueName === colour))
  return [...colours].sort((one, other) => isOwn(other) - isOwn(one))
}
