import { safeJsonParse } from '@/common'
import { dialogs } from '@/platform'
import { wsHostURI } from '../kept'
import { openPreview } from './preview'
import { PrinterList } from './printers'
import { PrintClient } from './PrintClient'
import { showPanel } from './showPanel'
import PrinterChooser from './PrinterChooser.vue'
import { wire } from './wire'

/** The print service's client with what it shows on the app's own screen: the choice of a printer, and the preview. */
class ServiceClient extends PrintClient {
  readonly printers = new PrinterList()
  blTmpSelectedIndex = -1

  /** The service's plain web address. */
  get strHostURI() {
    return (wsHostURI.get() ?? '').replace(/^ws(s?:\/\/[^/]*).*$/, 'http$1')
  }

  /** Shows the job as it will come out: on the PC itself, or on its preview page within the app. */
  PREVIEW(target?: string, width?: number, height?: number) {
    if (!target && this.blIslocal) return this.post('preview')
    const sent = () => openPreview(this.strHostURI, task, target, width, height)
    const task: string = this.post('cpreview', { sent })
    return task
  }

  /** Lets the user choose a printer, and prints the job after that. */
  PRINTA(direct = false, chooser = false) {
    if (!chooser && this.blIslocal) return this.post(direct ? 'printb' : 'printa')
    void this.SELECT_PRINTER()
    return undefined
  }

  /** Lets the user choose a printer, and prints the job there or only reports the choice. */
  async SELECT_PRINTER(selectOnly = false) {
    this.printers.Printers ??= await this.askPrinters()
    if (!this.printers.GET_PRINTER_COUNT())
      return void dialogs.alert({ title: '提示', content: '打印电脑上没有可用的打印机' })
    const close = showPanel(PrinterChooser, {
      entries: this.printers.Create_Printer_List(),
      onChoose: (printer: string | number, copies: number) => {
        close()
        this.PRINTAOK(printer, copies, 0, 0, selectOnly)
      },
      onClose: () => {
        close()
        if (selectOnly) this.answer('0', '-1')
      },
    })
  }

  PRINTAOK(printer: string | number, copies: number, startPage = 0, endPage = 0, selectOnly = false) {
    this.setPage({ printerindex: printer, printcopies: copies })
    if (startPage) this.SET_PRINT_MODE('PRINT_START_PAGE', startPage)
    if (endPage) this.SET_PRINT_MODE('PRINT_END_PAGE', endPage)
    if (!selectOnly) return this.PRINT()
    this.blTmpSelectedIndex = Number(printer)
    return this.answer('0', String(printer))
  }

  /** Uses a separate client, so that the job that waits for the choice isn't sent with this request. */
  private askPrinters() {
    return new Promise<PrinterList['Printers']>((resolve) => {
      new PrintClient().post(wire.acts.printers, {
        answered: (_task, list) => resolve(safeJsonParse(String(list), undefined)),
      })
    })
  }
}

const CLODOP = new ServiceClient()
export const getCLodop = () => CLODOP
