interface PaperSize {
  name: string
  id?: string | number
}

interface SubDevice {
  id: string | number
  name: string
  ssbprinter?: { list: Record<string, { name: string; pagelist?: Record<string, { name: string }> }> }
}

export interface Printer {
  name: string
  pagelist?: PaperSize[]
  subdevlist?: SubDevice[]
  [property: string]: unknown
}

export interface PrinterEntry {
  text: string
  value: string | number
}

type Which = string | number
const bridge = '(AO)Client-Bridge Driver'

/** Joins the names of a keyed list. Each has the separator before it, except the one under "0". */
const joined = (
  list: Record<string, { name: string }>,
  separator: string,
  text = (_key: string, name: string) => name,
) =>
  Object.entries(list)
    .map(([key, { name }]) => (key === '0' ? '' : separator) + text(key, name))
    .join('')

/** The printers of the PC, as its print service reports them. */
export class PrinterList {
  /** The service offers sub-devices of printers. */
  VERSION_EXT = false
  Printers?: { default: number; list: Printer[] }

  GET_PRINTER_COUNT = () => this.Printers?.list.length ?? 0

  /** A printer's name, or with "1:port" a property of it; -1 is the default printer. */
  GET_PRINTER_NAME(which: Which): unknown {
    if (!this.Printers) return ''
    const [index, property = 'name'] = String(which).split(':')
    const printer = this.Printers.list[Number(index) === -1 ? this.Printers.default : Number(index)]
    return printer ? printer[property] : 'Printer NO. overflow'
  }

  private find(which: Which) {
    const wanted = String(which) === '-1' ? this.GET_PRINTER_NAME(-1) : which
    return this.Printers?.list.find(({ name }, index) => String(index) === String(wanted) || name === wanted)
  }

  GET_PAGESIZES_LIST(which: Which, separator: string, list = 'pagelist', field = 'name'): string {
    const entries = (this.find(which)?.[list] ?? []) as PaperSize[]
    return entries.map(({ id, name }) => (field === 'id' && id !== undefined && id !== '' ? id : name)).join(separator)
  }

  private subPrinters(device: Which, bridgeName: string) {
    const devices = this.find(bridgeName)?.subdevlist ?? []
    const found = devices.find(({ id, name }, index) => String(index) === String(device) || `${id};${name}` === device)
    return found?.ssbprinter?.list ?? {}
  }

  Get_AOBridge_SubPrinters_List(device: Which, field = 'name', separator = '\n', bridgeName = bridge): string {
    return joined(this.subPrinters(device, bridgeName), separator, (key, name) =>
      field.toLowerCase() === 'id' ? key : name,
    )
  }

  Get_AOBridge_SubPrinters_PageSize_List(device: Which, printer: Which, separator = '\n', bridgeName = bridge): string {
    const found = Object.entries(this.subPrinters(device, bridgeName)).find(
      ([key, { name }]) => key === String(printer) || name === printer,
    )
    return joined(found?.[1].pagelist ?? {}, separator)
  }

  /** The entries for a chooser: every printer by its number, or expanded its sub-devices, up to a hundred entries. */
  Create_Printer_List(collapsed = false): PrinterEntry[] {
    const entries = (this.Printers?.list ?? []).flatMap(({ name, subdevlist }, index): PrinterEntry[] => {
      const devices = (this.VERSION_EXT && subdevlist) || []
      if (!devices.length) return [{ text: name, value: index }]
      if (collapsed) return [{ text: `${name},..`, value: index }]
      return devices.map((device) => ({ text: `${name},${device.name}`, value: `${name},${device.id};${device.name}` }))
    })
    return this.VERSION_EXT && !collapsed ? entries.slice(0, 100) : entries
  }
}
