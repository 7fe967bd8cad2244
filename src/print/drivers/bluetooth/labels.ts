import { call } from '@/api'
import { readSettings, textOf, type PrintValues } from '../../paper/template'
import type { BluetoothKind } from '../../keys'
import { isSilence, pause, writeInChunks, type Write } from './connection'
import { CpclBuilder } from './cpcl'
import { isAwaited } from '../../queue/turns'
import { withPrinter } from './withPrinter'

/** A label as the retailer has drawn it. */
interface Design {
  panels: { printElements: Element[] }[]
}
interface Element {
  printElementType: { type: string }
  options: { left: number; top: number; title?: string; field: string; height?: number }
}

/** The bytes that print a number of labels for one kind of goods. */
export function buildLabel(content: string, record: PrintValues, quantity: number): Uint8Array {
  const label = new CpclBuilder().init(quantity)
  for (const {
    printElementType: { type },
    options: { left, top, title, field, height = 40 },
  } of readSettings<Design>(content).panels[0].printElements) {
    const value = textOf(record[field])
    if (type === 'text') label.setText(11, 0, left, top, `${textOf(title)}:${value}`)
    if (type === 'barcode' && value) label.setBarcode(128, 1, 1, height, left, top, value)
  }
  return label.setTextUnderLine(1).doPrint().getData()
}

/** The label that the retailer has designed. Without a network, the copy on the device is used. */
export const labelDesign = async (id: number) =>
  (
    await call.get<{ content: string }>(
      'basicPort',
      'PrintTemplateManagement/GetTemplateFileById',
      { id },
      { lastKnown: true },
    )
  ).content

export const notSentText = '发送数据失败，请检查打印机的电源、纸张和距离'
/**
 * Makes the printer drop a label that was only sent in part. Otherwise its content would be printed on the next label.
 */
const dropCommand = new TextEncoder().encode('\r\nABORT\r\n')

/**
 * Sends labels, and records which were sent. A label that fails doesn't hold up the others, unless the printer has
 * stopped answering. Stops between two labels if another job, such as a customer's receipt, waits for Bluetooth.
 * Returns how many labels need no other turn, whether sent or not.
 */
async function sendLabels(
  write: Write,
  labels: Uint8Array[],
  sentIndexes: number[],
  from: number,
  { every, progress }: Timing,
) {
  let hasPartialLabel = false
  for (let index = from; index < labels.length; index++) {
    if (index > from && !hasPartialLabel && isAwaited('Bluetooth')) return index
    const label = labels[index]
    progress?.(index)
    const rested = pause(every)
    try {
      await writeInChunks(write, hasPartialLabel ? Uint8Array.of(...dropCommand, ...label) : label, {
        size: 20,
        pause: 0,
      })
      hasPartialLabel = false
      sentIndexes.push(index)
    } catch (fault) {
      console.warn('label printer', fault)
      if (isSilence(fault)) break
      hasPartialLabel = true
    }
    await rested
  }
  return labels.length
}

interface Timing {
  /** The least time between the beginnings of two labels, in ms. */
  every: number
  /** How long the printer stays connected after the last label. */
  linger?: number
  progress?: (done: number) => void
}

/** Prints labels one after the other, and returns those that were sent. */
export function printGoodsLabels(kind: BluetoothKind, labels: Uint8Array[], timing: Timing) {
  const sentIndexes: number[] = []
  return new Promise<number[]>((resolve, reject) => {
    async function print() {
      let nextIndex = 0
      do {
        const job = async (write: Write) => {
          nextIndex = await sendLabels(write, labels, sentIndexes, nextIndex, timing)
          if (nextIndex === labels.length) resolve(sentIndexes)
          await pause(timing.linger ?? 0)
        }
        await withPrinter(kind, job, { hasTime: true })
      } while (nextIndex < labels.length)
    }
    print().catch((fault) => (sentIndexes.length ? resolve(sentIndexes) : reject(fault)))
  })
}
