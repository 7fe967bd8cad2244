import { wire } from './wire'

export type PrintValue = string | number | boolean
type Given = PrintValue | null | undefined
type Length = number | string

/** One thing on the paper: where it stands, what it shows and its styles, in the order in which they are sent. */
export type PrintItem = Record<string, PrintValue>

/** Page values that every job may have; any other is a print mode. */
const usualPageValues = new Set([
  'top',
  'left',
  'width',
  'height',
  'printtask',
  'printerindex',
  'printerindexa',
  'printersubid',
  'orient',
  'pagewidth',
  'pageheight',
  'pagename',
  'printcopies',
  'setup_bkimg',
  wire.task,
])
const placeFields = new Set(['beginpage', 'beginpagea', 'type', 'top', 'left', 'width', 'height'])
const listed = (names: string[]) => names.map((name) => `;${name}`).join('')

/** Collects what is to be printed, through operations named after the print service's own, and writes it as one message. */
export class PrintJob {
  readonly DelimChar = wire.delimiter
  PageData = new Map<string, PrintValue>()
  /** Styles given before there are items, for a job that carries a designer's program. */
  ItemCNameStyles = new Map<string, PrintValue>()
  ItemDatas: PrintItem[] = []
  defStyleJson: PrintItem = { ...wire.style }

  DoInit() {
    this.PageData = new Map()
    this.ItemCNameStyles = new Map()
    this.ItemDatas = []
    this.defStyleJson = { ...wire.style }
  }

  PRINT_INITA(
    top: PrintValue = '',
    left: PrintValue = '',
    width: PrintValue = '',
    height: PrintValue = '',
    task: PrintValue = '',
  ) {
    this.DoInit()
    this.setPage({ top, left, width, height, printtask: task })
    return true
  }

  PRINT_INIT(task: PrintValue = '') {
    this.DoInit()
    this.setPage({ printtask: task })
    return true
  }

  setPage(values: Record<string, Given>) {
    for (const [name, value] of Object.entries(values))
      if (value !== undefined && value !== null) this.PageData.set(name, value)
  }

  /** Items that are added from now on go on a new page. */
  NewPageA() {
    this.defStyleJson.beginpagea = Number(this.defStyleJson.beginpagea) + 1
  }

  SET_PRINT_PAGESIZE(orient: PrintValue, pagewidth: PrintValue, pageheight: PrintValue, pagename: PrintValue) {
    this.setPage({ orient, pagewidth, pageheight, pagename })
  }

  SET_PREVIEW_WINDOW(display?: Given, tools?: Given, direct?: Given, width?: Given, height?: Given, caption?: Given) {
    this.setPage({
      pvw_dispmode: display,
      pvw_toolmode: tools,
      pvw_directprint: direct,
      pvw_width: width,
      pvw_height: height,
      pvw_puttoncaptoin: caption,
    })
  }

  /** Styles an item by its number or its name; 0 is the one added last. Returns whether the item exists. */
  SET_PRINT_STYLEA(item: PrintValue = '', style: PrintValue = '', value: PrintValue = ''): boolean {
    const name = String(style).toLowerCase()
    if (item === '' || !name || name === 'type') return false
    if (!this.ItemDatas.length) {
      const carriesProgram = this.PageData.has('add_print_program_data')
      if (carriesProgram) this.ItemCNameStyles.set(`${name}-${item}`, value)
      return carriesProgram
    }
    const found = String(item) === '0' ? this.ItemDatas.slice(-1) : this.itemsCalled(String(item).toLowerCase())
    for (const one of found) one[name] = value
    return found.length > 0
  }

  private itemsCalled(wanted: string) {
    return this.ItemDatas.filter(
      ({ itemname }, at) => String(at + 1) === wanted || String(itemname ?? '').toLowerCase() === wanted,
    )
  }

  /** Adds an item when its place and its content are given; a content of null stands for none. */
  AddItemArray(
    type: string,
    top: Given,
    left: Given,
    width: Given,
    height: Given,
    content: Given,
    name?: Given,
    shapetype?: Given,
    penstyle?: Given,
    penwidth?: Given,
    fontcolor?: Given,
    lineposition?: Given,
    fontname?: Given,
    charttypess?: Given,
  ): boolean {
    if ([top, left, width, height, content].includes(undefined)) return false
    const fields: Record<string, Given> = {
      type,
      top,
      left,
      width,
      height,
      content,
      itemname: name === undefined ? undefined : String(name),
      shapetype,
      penstyle,
      penwidth,
      fontcolor,
      lineposition: lineposition === undefined ? undefined : '1',
      fontname,
      charttypess,
    }
    const givenFields = Object.entries(fields).filter(
      (field): field is [string, PrintValue] => field[1] !== undefined && field[1] !== null,
    )
    this.ItemDatas.push({ ...this.defStyleJson, ...Object.fromEntries(givenFields) })
    return true
  }

  ADD_PRINT_TEXT(top: Length, left: Length, width: Length, height: Length, text: PrintValue) {
    return this.AddItemArray(wire.kinds.text, top, left, width, height, text)
  }
  ADD_PRINT_TEXTA(name: string, top: Length, left: Length, width: Length, height: Length, text: PrintValue) {
    return this.AddItemArray(wire.kinds.text, top, left, width, height, text, name)
  }
  /** Adds a line from one point to another. The item's width and height are the distance between the points. */
  ADD_PRINT_LINE(top: number, left: number, top2: number, left2: number, style?: number, width?: number) {
    return this.AddItemArray(
      wire.kinds.line,
      top,
      left,
      left2 - left,
      top2 - top,
      null,
      undefined,
      undefined,
      style,
      width,
    )
  }
  ADD_PRINT_RECT(top: Length, left: Length, width: Length, height: Length, style?: Given) {
    return this.AddItemArray(wire.kinds.rect, top, left, width, height, null, undefined, undefined, style)
  }
  ADD_PRINT_SHAPE(
    shape: PrintValue,
    top: Length,
    left: Length,
    width: Length,
    height: Length,
    style?: Given,
    penWidth?: Given,
    colour?: Given,
  ) {
    return this.AddItemArray(
      wire.kinds.shape,
      top,
      left,
      width,
      height,
      null,
      undefined,
      shape,
      style,
      penWidth,
      colour,
    )
  }
  ADD_PRINT_BARCODEA(
    name: string,
    top: Length,
    left: Length,
    width: Length,
    height: Length,
    code: PrintValue,
    value: Given,
  ) {
    return this.AddItemArray(wire.kinds.barcode, top, left, width, height, value, name, code)
  }
  ADD_PRINT_TABLE(top: Length, left: Length, width: Length, height: Length, markup: string) {
    return this.AddItemArray(wire.kinds.table, top, left, width, height, markup)
  }
  ADD_PRINT_IMAGE(top: Length, left: Length, width: Length, height: Length, content: Given) {
    return this.AddItemArray(wire.kinds.image, top, left, width, height, content)
  }

  /** The whole job as text: entries of a name, "=" and a value. No value can add an entry of its own. */
  createPostDataString(act: string): string {
    const entries: [string, PrintValue][] = [['act', act], ['browseurl', location.origin], ...this.PageData]
    const modes = [...this.PageData.keys()].filter((name) => !usualPageValues.has(name))
    if (modes.length) entries.push(['printmodenames', listed(modes)])
    entries.push(...this.ItemCNameStyles)
    if (this.ItemCNameStyles.size) entries.push(['printstyleclassnames', listed([...this.ItemCNameStyles.keys()])])
    entries.push(['itemcount', this.ItemDatas.length])
    this.ItemDatas.forEach((item, at) => {
      const styles = Object.keys(item).filter((name) => !placeFields.has(name))
      entries.push([`${at + 1}_itemstylenames`, listed(styles)])
      entries.push(...Object.entries(item).map(([name, value]): [string, PrintValue] => [`${at + 1}_${name}`, value]))
    })
    entries.push(['count_itemstylenames', ''])
    return entries.map(([name, value]) => `${name}=${value}`.split(this.DelimChar).join('') + this.DelimChar).join('')
  }
}
