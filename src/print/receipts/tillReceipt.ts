import { call } from '@/api'
import { state, type PrintConfig } from '@/store'
import type { PrintTemplate } from '../paper/template'
import { printerTypes, tillPrinter } from '../printerTypes'
import { checkPrinter, checkTemplate, printError } from './faults'
import { queueReceipt } from './queueReceipt'
import { completed, type OrderPrintValue } from './printValues'
import { withQrCodes } from './qrCodes'

interface TemplateInfo {
  printingNumber?: number
  mobilePrintTemplateDto?: PrintTemplate | null
  pcTemplateContext?: string | null
}

function templateOf({ printerType, ticketTemplateId }: PrintConfig) {
  const isService = Number(printerType) === printerTypes.service
  const answer = call.post<TemplateInfo | null>(
    'retailPort',
    'SdPosConfig/GetPrintTemplateInfo',
    {
      ouId: state.posLogin?.organizationID,
      counterId: state.posLogin?.counterId,
      printTypeId: isService ? 1 : 2,
      mobileTemplateType: printerType,
      moduleId: isService ? 429 : 3682,
      ticketTemplateId,
    },
    { quiet: true, timeout: 10_000 },
  )
  return answer.catch((error) => {
    console.warn('receipt template', error)
    throw printError('request')
  })
}

const settings = () => state.getInfo
let expected: { config: PrintConfig; design: ReturnType<typeof templateOf> } | undefined

/** Requests the receipt's design while the order's values are still being loaded. */
export function preloadReceiptDesign(printSettlement: boolean) {
  const config = settings()
  expected =
    config && (config.printTicketEnabled || !printSettlement) ? { config, design: templateOf(config) } : undefined
  // Forgets a failed request, so that the next print requests the design again.
  expected?.design.catch(() => (expected = undefined))
}

export interface TillReceipt {
  item: OrderPrintValue
  /**
   * The receipt is part of settling a sale, and the user hasn't tapped anything to print it. The till may be set not to
   * print such receipts.
   */
  printSettlement: boolean
  SD0015: string | number
}

/** The receipt of a sale, on the till's own printer. */
export async function printTillReceipt({ item, printSettlement, SD0015 }: TillReceipt) {
  const config = settings()
  const design = expected?.config === config ? expected?.design : undefined
  expected = undefined
  if (!config) throw printError('settings')
  if (printSettlement && !config.printTicketEnabled) return
  const { printerType, ip } = tillPrinter(config)
  checkPrinter(printerType, ip)
  const templateInfo = await (design ?? templateOf(config))
  const [template, pcTemplate] = [templateInfo?.mobilePrintTemplateDto, templateInfo?.pcTemplateContext]
  checkTemplate(printerType, template, pcTemplate)
  const copies = Number(config.ticketTemplateId)
    ? Number(config.ticketPrintingNumber) || 1
    : Number(templateInfo?.printingNumber) || 1
  queueReceipt({
    kind: 'sale',
    values: await withQrCodes(completed(item), template ?? {}, SD0015),
    template,
    pcTemplate,
    printerType,
    ip,
    copies,
    isOfTill: true,
  })
}
