import { encode, printable } from './gb18030'
import { rasterOf } from './raster'

type Field = number | string
const [codes, turns] = [
  ['39', '128', '93', 'CODABAR', 'EAN8', 'EAN13', 'UPCA', 'UPCE'],
  ['T', 'T90', 'T180', 'T270'],
]
/** Fonts and their sizes, by the codes of the older labels. */
const fonts: Record<number, [font: number, size: number]> = {
  20: [20, 0],
  1: [55, 0],
  3: [55, 11],
  4: [24, 11],
  5: [55, 33],
  6: [24, 22],
  7: [55, 77],
}

/** Collects a label's bytes in CPCL, the language of label printers. Places and sizes are dots, 200 to the inch. */
export class CpclBuilder {
  private readonly bytes: number[] = []

  getData = () => Uint8Array.from(this.bytes)

  addCommand(text: string) {
    for (const byte of encode(text)) this.bytes.push(byte)
    return this
  }
  /** Each command has a line of its own, so a field must not contain a line break. */
  private line = (...fields: Field[]) =>
    this.addCommand(`${fields.map((field) => printable(String(field))).join(' ')}\r\n`)

  init = (quantity: number) => this.label_set_header(330, quantity)
  setText = (font: number, size: number, x: number, y: number, text: string) =>
    this.line('TEXT', font, size, x, y, text)
  setTextSpace = (dots: number) => this.line('SETSP', dots)
  setTextUnderLine = (isOn: 0 | 1) => this.line('UNDERLINE', isOn)
  setLine = (x0: number, y0: number, x1: number, y1: number, width: number) => this.line('LINE', x0, y0, x1, y1, width)
  /** Adds a barcode with its text below the bars. */
  setBarcode = (type: Field, width: number, ratio: number, height: number, x: number, y: number, data: string) =>
    this.line('BARCODE-TEXT', 24, 0, 5)
      .setHidetextBarcode(type, width, ratio, height, x, y, data)
      .line('BARCODE-TEXT', 'OFF')
  setHidetextBarcode = (
    type: Field,
    width: number,
    ratio: number,
    height: number,
    x: number,
    y: number,
    data: string,
  ) => this.line('BARCODE', type, width, ratio, height, x, y, data)
  serQrCode = (fields: [Field, Field, Field, Field, Field, Field], data: string) =>
    this.line('BARCODE', ...fields)
      .line(`MA,${data}`)
      .line('ENDQR')
  addCPCLImageCmd(x: number, y: number, picture: Pick<ImageData, 'width' | 'height' | 'data'>) {
    const { width, rows, bytes } = rasterOf(picture)
    return this.line('EG', width, rows, x, y, Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join(''))
  }
  doPrint = () => this.line('PRINT')

  private label_set_header = (height: number, quantity: number) => this.line('!', 0, 200, 200, height, quantity)
  label_set_page = (width: number, height: number, quantity: number) =>
    this.label_set_header(height, quantity).line('PAGE-WIDTH', width)
  drawbox = (lineWidth: number, x0: number, y0: number, x1: number, y1: number) =>
    this.line('BOX', x0, y0, x1, y1, lineWidth)
  drawLine = (lineWidth: number, x0: number, y0: number, x1: number, y1: number) =>
    this.line('LINE', x0, y0, x1, y1, lineWidth)
  drawBarCode = (
    x: number,
    y: number,
    data: string,
    type: number,
    isVertical: boolean,
    width: number,
    height: number,
  ) => this.line(isVertical ? 'VB' : 'B', codes[type] ?? '128', width, 0, height, x, y, data)
  drawQrCode = (x: number, y: number, data: string, rotation: number, unit: number) =>
    this.line(`${rotation ? 'VB' : 'B'} QR ${x} ${y}  M  2 U ${unit} `)
      .line(`MA,${data}`)
      .line('ENDQR')
  drawText(
    x: number,
    y: number,
    text: string,
    code: number,
    rotation: 0 | 1 | 2 | 3,
    style: { bold?: number; italic?: boolean; underline?: boolean } = {},
  ) {
    const [font, size] = fonts[code] ?? [24, 0]
    return this.line('SETBOLD', style.bold ?? 0)
      .line('IT', Number(!!style.italic))
      .line('UT', Number(!!style.underline))
      .line(turns[rotation], font, size, x, y, text)
  }
  inverse = (x0: number, y0: number, x1: number, y1: number, width: number) =>
    x0 === x1 ? this.line('IL', x0, y0, x0 + width, y0, y1 - y0) : this.line('IL', x0, y0, x1, y1, width)
  label_print(mode: number, form: number) {
    this.line('PR', [0, 1, 2].includes(mode) ? mode : 0)
    return (form === 1 ? this.line('FORM') : this).doPrint()
  }
}
