import { call, useTexts } from '@/api'
import { dateText } from '@/common'
import { state } from '@/store'
import type { PrintConfig } from '../printConfig'
import { printServiceType } from '../printerTypes'
import { POSPrinting } from './POSPrinting'

/** An order as `SdPosOrder/GetOrderPrintValue` gives it for its papers. */
export interface OrderPrintValue extends Record<string, unknown> {
  billCode: string
  billDate?: string
  detailList: Record<string, unknown>[]
}

/** What to print of an order; a job that isn't named isn't printed. */
export interface PrintRequest {
  PrintingDataForReceipts?: {
    item: OrderPrintValue
    /** Part of settling a sale, and not asked for by the user: the till may be set not to print then. */
    printSettlement: boolean
    SD0015: string | number
  }
}

interface TemplateInfo {
  printingNumber?: number
  pcTemplateContext?: string | null
}

const login = () => (state.posLogin ?? {}) as Record<string, string | number | undefined>

/** The order's values with those of the shop. */
function completed(item: OrderPrintValue) {
  const shop = (state.otherStoreInformation ?? {}) as Record<string, string | undefined>
  const { shopName, organizationName: ouName } = login()
  const date = (value: unknown, pattern: string) => (value ? dateText(String(value), pattern) : '')
  return {
    ...item, availableIntegral: item.availableIntegral || 0, billDate: date(item.billDate, 'Y-m-d H:i:s'), shopName, ouName,
    shopAddress: shop.shopAddress, shopPhone: shop.phone, shopMobile: shop.mobile, shopFullname: shop.shopFullname, openingDate: date(shop.openingDate, 'Y-m-d'),
  }
}

function templateOf({ printerType, ticketTemplateId }: PrintConfig) {
  const isService = Number(printerType) === printServiceType
  return call.post<TemplateInfo | null>('retailPort', 'SdPosConfig/GetPrintTemplateInfo', {
    ouId: login().organizationID, counterId: login().counterId, printTypeId: isService ? 1 : 2, mobileTemplateType: printerType,
    moduleId: isService ? 429 : 3682, ticketTemplateId,
  }, { quiet: true })
}

async function printReceipt({ item, printSettlement }: NonNullable<PrintRequest['PrintingDataForReceipts']>) {
  const t = useTexts('MPOS')
  const config = state.getInfo as PrintConfig | null
  if (!config) throw new Error(t('POSSettingsHaveNoData', 'POS设置没有查到当前账号数据'))
  if (printSettlement && !config.printTicketEnabled) return
  // The other printers have their drivers here, once there are any.
  if (Number(config.printerType) !== printServiceType) throw new Error(t('POSSettingsNotSetPrintingMethod', 'POS设置没有设置打印方式，无法打印'))
  if (!config.posIp) throw new Error(t('PleaseSetComputerIPFirst', '请先在店铺参数设置连接打印机的电脑ip'))
  const template = await templateOf(config).catch((error) => {
    console.warn('receipt template', error)
    throw new Error(t('FailedObtainPrintTemplate', '获取打印模板失败！'))
  })
  if (!template?.pcTemplateContext) throw new Error(t('NoAvailablePrintTemplates', '没有可用的打印模板！'))
  const copies = Number(config.ticketPrintingNumber) || (!Number(config.ticketTemplateId) && template.printingNumber) || 1
  const record = completed(item)
  await Promise.all(Array.from({ length: copies }, () => POSPrinting(template.pcTemplateContext!, record, config.posIp)))
}

/** The one way to the till's papers. Throws in words for the cashier when one didn't come out. */
export async function PrintExecution({ PrintingDataForReceipts }: PrintRequest) {
  if (PrintingDataForReceipts) await printReceipt(PrintingDataForReceipts)
}
