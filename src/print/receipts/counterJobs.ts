import { FLOAT_CALC } from '@/common'
import { state } from '@/store'
import { kitchenPaper } from '../paper/kitchen'
import { labelPaper } from '../paper/labels'
import { printerTypes, receiptPrinters } from '../printerTypes'
import { enqueuePrint } from '../queue/printQueue'
import type { Paper } from '../queue/task'
import { counterPapers, type CounterPrintItem } from './counterItems'
import type { CounterReceipt } from './counterReceipt'
import { printError } from './faults'
import { completed } from './printValues'

export interface CounterJobs extends Omit<CounterReceipt, 'SD0015'> {
  /** Part of settling a sale: prints only the papers that are set to be printed automatically. */
  printSettlement?: boolean
}

function hasDesign({ appPrintType, pcContext, basShiftPrintTemplateDtlDto }: CounterPrintItem) {
  return appPrintType === printerTypes.service ? !!pcContext : !!basShiftPrintTemplateDtlDto?.length
}

type KitchenOrLabels = typeof counterPapers.kitchen | typeof counterPapers.labels

/** The print jobs of an order: each printer gets the goods that are made where it stands. */
function jobsOf({ item, kitchenReceipts, printSettlement }: CounterJobs, templateType: KitchenOrLabels) {
  if (!Number(state.organizationParameter?.SD0163)) return []
  const values = completed(item)
  return kitchenReceipts
    .filter(
      (job) =>
        job.templateType === templateType &&
        job.appPrintType &&
        (!printSettlement || job.isSettlementPrint) &&
        hasDesign(job),
    )
    .map((job) => {
      const detailList = values.detailList.filter(
        ({ productId }) => job.applyAllProduct || job.productIds?.includes(productId as number),
      )
      const totalNumber = detailList.reduce((sum, { qty }) => FLOAT_CALC.add(sum, Number(qty) || 0), 0)
      return { job, values: { ...values, detailList, totalNumber }, isEmpty: !detailList.length }
    })
    .filter(({ isEmpty }) => !isEmpty)
}

/**
 * Queues all papers that can be printed, and returns their number. If a paper can't be queued, its error is thrown
 * after the others are queued.
 */
function queueJobs(request: CounterJobs, templateType: KitchenOrLabels, allowedTypes: number[]) {
  const failures: unknown[] = []
  let count = 0
  for (const { job, values } of jobsOf(request, templateType)) {
    const { appPrintType: printerType = 0, appPrintPort: ip = '', printCount: copies = 0, templateSize: size } = job
    try {
      if (!allowedTypes.includes(printerType)) throw printError('type')
      const paper: Paper =
        templateType === counterPapers.kitchen
          ? { kind: 'kitchen', lines: kitchenPaper(job, values) }
          : { kind: 'label', size, labels: labelPaper(job, values) }
      if (copies <= 0) continue
      enqueuePrint({ paper, billCode: values.billCode, copies, printerType, ip, priority: false })
      count++
    } catch (error) {
      failures.push(error)
    }
  }
  if (failures.length) throw failures[0]
  return count
}

/** A ticket for each kitchen that has to do with the order. */
export const KitchenPrinting = (request: CounterJobs) => queueJobs(request, counterPapers.kitchen, receiptPrinters)

/** A label for each piece of the order. */
export const OrderingLabelPrinting = (request: CounterJobs) =>
  queueJobs(request, counterPapers.labels, [printerTypes.labels])
