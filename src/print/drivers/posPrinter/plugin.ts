import { plugin } from '@/platform'
import type { PosPrinterModule } from '../plugIns'

export function posPrinter() {
  const found = plugin<PosPrinterModule>('PosPrinterModule')
  if (!found) throw new Error('打印机配置错误：本设备没有这种打印机')
  return found
}
