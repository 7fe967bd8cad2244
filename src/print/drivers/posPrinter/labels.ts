import type { Driver } from '../../queue/task'
import { withPosPrinter } from './connect'

/** The printer needs a moment for each label. */
const pause = () => new Promise((resolve) => setTimeout(resolve, 1000))

/** Order labels, one for each piece. */
export const printOrderLabels: Driver = (task) =>
  withPosPrinter(task, async (printer, kind) => {
    const { paper, copies } = task
    if (paper.kind !== 'label') return
    const [width, height] = paper.size === '40*30' ? [40, 30] : [30, 20]
    for (const texts of Array.from({ length: copies }, () => paper.labels).flat()) {
      printer.LabelInit(width, height, 1, kind)
      for (const [x, y, text, size] of texts) printer.PrintText_Label(x, y, text, size, kind)
      printer.StartPrint_Label(kind)
      await pause()
    }
  })
