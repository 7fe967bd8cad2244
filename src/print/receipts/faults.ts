import { useTexts } from '@/api'
import { hasDriver } from '../drivers'
import { isDesigned, type PrintTemplate } from '../paper/template'
import { hasPlainReceipt, printerTypes } from '../printerTypes'

/** Why nothing is printed, in words for the cashier. */
const texts = {
  settings: ['POSSettingsHaveNoData', 'POS设置没有查到当前账号数据'],
  pcAddress: ['PleaseSetComputerIPFirst', '请先在店铺参数设置连接打印机的电脑ip'],
  printerAddress: ['StoreParameterSettingsPrinterIP', '请先在店铺参数设置连接打印机的电脑ip'],
  printer: ['POSSettingsNotSetPrintingMethod', 'POS设置没有设置打印方式，无法打印'],
  request: ['FailedObtainPrintTemplate', '获取打印模板失败！'],
  template: ['NoAvailablePrintTemplates', '没有可用的打印模板！'],
  type: ['PrintTypeNotSet', '未设置打印类型'],
} as const

export function printError(name: keyof typeof texts) {
  const [key, text] = texts[name]
  return new Error(useTexts('MPOS')(key, text))
}

/** Throws where a receipt's printer can't be reached by these settings. */
export function checkPrinter(printerType: number, ip: string) {
  if (!hasDriver(printerType) || printerType === printerTypes.labels) throw printError('printer')
  if (!ip && printerType === printerTypes.service) throw printError('pcAddress')
  if (!ip && printerType === printerTypes.hanyinNetwork) throw printError('printerAddress')
}

/** Throws if the design has no pieces, since it would be printed as blank paper. */
export function checkTemplate(
  printerType: number,
  template: PrintTemplate | null | undefined,
  pcTemplate: string | null | undefined,
) {
  const isThere = isDesigned(template) || (!!template && hasPlainReceipt(printerType))
  if (printerType === printerTypes.service ? !pcTemplate : !isThere) throw printError('template')
}
