/** A paper as the shop has designed it: its pieces, and the values that each one shows. */
export interface PrintTemplate {
  /** "58mm", "80mm" or "110mm"; of a label "40*30" or "30*20". */
  templateSize?: string
  basShiftPrintTemplateDtlDto?: TemplateItem[] | null
}

export interface TemplateItem {
  /** The number of the piece. `pieces.ts` has the names. */
  printItemId: number
  /** A code, a text, a picture, or several settings as JSON. */
  itemValue?: string | null
  /** The columns of a table, as JSON. */
  itemJson?: string | object | null
  childNodes?: ChildNode[] | null
  /** The name of a sum in a list, and the field with its value. */
  itemName?: string | null
  itemTypeCode?: string | null
  seq?: number
}

interface ChildNode {
  /** The field whose value is printed. */
  templateTypeCode?: string
  templateName?: string
  templateCode?: string
}

/** The values that are printed: an order, or a till's takings. */
export type PrintValues = Record<string, unknown>

/** A value as it stands on paper. */
export const textOf = (value: unknown) => (value === undefined || value === null ? '' : String(value))

/** The postage of a parcel. The order has it with the address. */
export const postageIn = ({ consigneeList }: PrintValues) =>
  Array.isArray(consigneeList) ? Number((consigneeList[0] as PrintValues | undefined)?.posTage) || 0 : 0

/** Parses a template's settings. Unreadable ones throw before anything is printed. */
export function readSettings<T>(json: unknown): T {
  if (json && typeof json === 'object') return json as T
  try {
    const found: unknown = JSON.parse(String(json))
    if (found && typeof found === 'object') return found as T
  } catch {
    // Reported below.
  }
  throw new Error('打印模板中有无法读取的内容，请检查打印模板')
}

/** Whether the shop has designed this paper. */
export const isDesigned = (template?: PrintTemplate | null) => !!template?.basShiftPrintTemplateDtlDto?.length

/** The part of a picture's address that holds the picture. */
export const pictureIn = (address: unknown) => textOf(address).split('base64,')[1] ?? ''
