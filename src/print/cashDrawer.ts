import { reasonOf } from '@/api'
import { device, toast } from '@/platform'
import { pollReady } from './drivers/pollReady'
import { posPrinter } from './drivers/posPrinter/plugin'
import { inTurn } from './queue/turns'

/** Whether the device has a cash drawer, which is connected to the printer of a Sunmi till. */
export const hasCashDrawer = () => device.platform === 'android' && device.brand.toUpperCase().includes('SUNMI')

const kind = 'SunMiPrinter'

export async function openSunmiCashDrawer() {
  if (!hasCashDrawer()) return
  try {
    await inTurn('PosPrinterModule', async () => {
      const printer = posPrinter()
      printer.PrinterInit(kind)
      printer.StartConnect(kind)
      if (!(await pollReady((answer) => printer.IsConnect(answer, kind), { times: 12, every: 500 })))
        throw new Error('IsConnect钱箱没连接成功')
      printer.OpenDrawer(kind)
    })
  } catch (error) {
    toast(['cashDrawerFailed', '钱箱调用异常：{0}', reasonOf(error)])
  }
}
