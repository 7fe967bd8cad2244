import { readSettings, textOf, type PrintValues } from '../paper/template'
import type { BluetoothKind } from '../keys'
import { writeInChunks } from './connection'
import { CpclBuilder } from './cpcl'
import { withPrinter } from './withPrinter'

/** A label as the retailer has drawn it. */
interface Design {
  panels: { printElements: Element[] }[]
}
interface Element {
  printElementType: { type: string }
  options: { left: number; top: number; title?: string; field: string; height?: number }
}

/** One kind of goods on so many labels, as a label printer reads it. */
export function buildLabel(content: string, record: PrintValues, quantity: number): Uint8Array {
  const label = new CpclBuilder().init(quantity)
  for (const { printElementType: { type }, options: { left, top, title, field, height = 40 } } of readSettings<Design>(content).panels[0].printElements) {
    const value = textOf(record[field])
    if (type === 'text') label.setText(11, 0, left, top, `${textOf(title)}:${value}`)
    if (type === 'barcode' && value) label.setBarcode(128, 1, 1, height, left, top, value)
  }
  return label.setTextUnderLine(1).doPrint().getData()
}

/** Prints labels one after the other: the next begins when the last has been sent, and not before its time (ms). */
export const printLabels = (kind: BluetoothKind, labels: Uint8Array[], every: number) =>
  withPrinter(kind, async (write) => {
    for (const label of labels) {
      const printed = new Promise((resolve) => setTimeout(resolve, every))
      await writeInChunks(write, label, { size: 20, pause: 0 })
      await printed
    }
  })
