import type { LabelRow } from '@/print'

/** Goods that can get labels, as the back end lists them. */
export interface Labelled {
  id?: number
  skuId?: number
  barcode?: string
  /** The national barcode. */
  productBarcode?: string
  productCode?: string
  productName?: string
  specName?: string
  categoryName?: string
  brandName?: string
  unitName?: string
  retailPrice?: number | string | null
  mainPicture?: string
  /** The quantity on the bill's line. */
  billQty?: number
  printNum?: number
  /** The code that was scanned for the goods: not all have a barcode. */
  scannedCode?: string
  basProductPropertyRpcDtos?: { propertyId_PropertyCode?: string; propertyValueName?: string }[] | null
  skuSpecValues?: Spec[] | null
  skuSpecValue_GrandTable?: Spec[] | null
  [field: string]: unknown
}
interface Spec {
  specId_SpecCode?: string
  specValueName?: string
}

/** Goods with how many labels they get. */
export interface PrintItem extends Labelled {
  checked: boolean
  printNum: number
  /** The labels of this item have been printed, so the next scan starts counting from 1. */
  isPrinted?: boolean
}

/** An item of the label list. For a bill's line it has one label for each piece, also for the last half metre. */
export const asPrintItem = (
  item: Labelled,
  checked = false,
  printNum = Math.ceil(Number(item.billQty === undefined ? item.printNum : item.billQty) || 1),
): PrintItem => ({ ...item, checked, printNum })

export function isSameItem(one: Labelled, other: Labelled) {
  if (one.id && other.id) return String(one.id) === String(other.id)
  if (one.skuId && other.skuId) return String(one.skuId) === String(other.skuId)
  return !!one.barcode && one.barcode === other.barcode
}

/** Adds scanned goods at the top. Each further scan of the same goods adds a label. */
export function appendScannedBills(bills: PrintItem[], scanned: Labelled[]): PrintItem[] {
  return scanned.reduce((all, item) => {
    const existingItem = all.find((other) => isSameItem(other, item))
    if (!existingItem) return [asPrintItem(item, true, 1), ...all]
    const printNum = existingItem.isPrinted ? 1 : existingItem.printNum + 1
    return all.map((other) =>
      other === existingItem ? { ...existingItem, checked: true, isPrinted: false, printNum } : other,
    )
  }, bills)
}

const valuesByCode = <V extends object>(values: V[] | null | undefined, code: keyof V, name: keyof V) =>
  Object.fromEntries((values ?? []).filter((value) => value[code]).map((value) => [value[code], value[name]]))

export interface ItemRow extends LabelRow {
  item: PrintItem
}

/** An item in the form that a label design reads. Its properties and specifications are fields named by their codes. */
export function labelRow(item: PrintItem): ItemRow {
  const {
    basProductPropertyRpcDtos,
    skuSpecValues,
    skuSpecValue_GrandTable,
    productUnit_ChildTable: _units,
    checked: _checked,
    isPrinted: _printed,
    printNum,
    ...data
  } = item
  const fields = {
    ...valuesByCode(basProductPropertyRpcDtos, 'propertyId_PropertyCode', 'propertyValueName'),
    ...valuesByCode(skuSpecValues ?? skuSpecValue_GrandTable, 'specId_SpecCode', 'specValueName'),
  }
  return {
    item,
    qty: Number(printNum) || 1,
    data: {
      ...data,
      ...fields,
      barcode: item.barcode ?? '',
      productCode: item.productCode ?? '',
      productName: item.productName ?? '',
    },
  }
}
