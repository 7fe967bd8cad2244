import { density, Roll, type Sheet } from './roll'

/** The state of a printer. A silent printer neither prints nor reports an error. */
export type Condition = 'on' | 'off' | 'noPaper' | 'silent'

/** The printable width of the paper, in mm. */
const reach: Record<number, number> = { 58: 48, 80: 72, 110: 104 }

export class Printer {
  condition: Condition = 'on'
  readonly sheets: Sheet[] = []

  constructor(
    readonly id: string,
    readonly name: string,
    /** The width of the paper in the printer, in mm. Labels also have a height. */
    public paper: number,
    readonly label?: number,
  ) {}

  get isReady() {
    return this.condition === 'on'
  }

  newRoll = () => new Roll((reach[this.paper] ?? this.paper) * density)

  /** Adds a printed sheet; the newest is first. */
  out(roll: Roll, size = [this.paper, this.label] as [number, number?]) {
    if (roll.isEmpty) return
    this.sheets.unshift(roll.end(this.id, ...size))
    this.sheets.splice(30)
  }
}

/** All printers of the demo shop. Those in the network are found by their address. */
export const makePrinters = () =>
  new Map(
    [
      new Printer('sunmi', '商米收银机内置', 80),
      new Printer('usb', '汉印 USB', 80),
      new Printer('pad', '通用 USB', 80),
      new Printer('handheld', 'PDA 内置', 58),
      new Printer('allInOne', '一体机内置', 58),
      new Printer('BT:58', '蓝牙小票机', 58),
      new Printer('BT:60', '蓝牙条码机', 60, 40),
      new Printer('192.168.1.60', '收银台网络打印机', 80),
      new Printer('192.168.1.61', '后厨网络打印机', 80),
      new Printer('192.168.1.70', '标签打印机', 40, 30),
      new Printer('192.168.1.71', '商米网络标签机', 80, 40),
    ].map((printer) => [printer.id, printer]),
  )
export type Printers = ReturnType<typeof makePrinters>
