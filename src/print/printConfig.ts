import { call, ReportedError } from '@/api'
import { dialogs, pages, withLoading } from '@/platform'
import { setData, state, type PrintConfig } from '@/store'

export const loadPrintConfigs = async () =>
  (await call.post<{ items?: PrintConfig[] } | null>('retailPort', 'SdPosConfig/getInfo?printTypeId=2'))?.items ?? []

export const keepPrintConfig = (config: PrintConfig) => setData({ key: 'printConfig', value: config })

/**
 * Tells the user why nothing can be printed, and offers to open the settings. Always throws an error that has already
 * been shown.
 */
export async function askForSettings(content: string): Promise<never> {
  const goes = await dialogs.confirm({ title: '温馨提示', content, confirmText: '前往', cancelText: '取消' })
  if (goes) void pages.root.open('/pages/printSetting/printSetting')
  throw new ReportedError(content, 'refused', 0)
}

/** The print configuration. It is requested when it is first needed; the settings page replaces it after a change. */
export async function getPrintConfig(): Promise<PrintConfig> {
  if (state.printConfig) return state.printConfig
  // Shows a loading message, because users who see nothing happen tap again and get two papers.
  const [config] = await withLoading('加载中', loadPrintConfigs)
  if (!config) return askForSettings('未获取到打印相关设置，请前往打印设置页面配置!')
  keepPrintConfig(config)
  return config
}
