import { call, ReportedError } from '@/api'
import { dialogs, pages, withLoading } from '@/platform'
import { setData, state } from '@/store'

/** How this user prints, as the back end keeps it. */
export interface PrintConfig {
  id?: number
  groupId?: number
  printerType: number | string
  printerTypeName?: string
  /** The printer's address in the network, or that of the PC with the print service. */
  posIp: string
  printerCode: string
  printerName: string
  ticketTemplateId: number | string
  ticketTemplateName: string
  ticketPrintingNumber: number | string
  /** The receipt is printed when a sale is settled. */
  printTicketEnabled: boolean
  [field: string]: unknown
}

export const loadPrintConfigs = async () =>
  (await call.post<{ items?: PrintConfig[] } | null>('retailPort', 'SdPosConfig/getInfo?printTypeId=2'))?.items ?? []

export const keepPrintConfig = (config: PrintConfig) => setData({ key: 'printConfig', value: config })

/** Says why nothing can be printed, and leads to the settings where that is mended. Throws: the user knows. */
export async function askForSettings(content: string): Promise<never> {
  const goes = await dialogs.confirm({ title: '温馨提示', content, confirmText: '前往', cancelText: '取消' })
  if (goes) void pages.root.open('/pages/printSetting/printSetting')
  throw new ReportedError(content, 'refused', 0)
}

/** The print configuration, asked for once a run and after each change. */
export async function getPrintConfig(): Promise<PrintConfig> {
  if (state.printConfig) return state.printConfig as PrintConfig
  // A loading message is shown: users who see nothing happen tap again, and get two papers.
  const [config] = await withLoading('加载中', loadPrintConfigs)
  if (!config) return askForSettings('未获取到打印相关设置，请前往打印设置页面配置!')
  keepPrintConfig(config)
  return config
}
