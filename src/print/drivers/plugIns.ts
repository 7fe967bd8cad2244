/** The answer of a native printer plug-in: 1 when the printer is ready. */
export type ReadyAnswer = (reply: { code?: number | string }) => void

/** Which printer a call is for. */
export type PluginKind = 'SunMiPrinter' | 'HPRTPrinter' | 'GPLabelPrinter' | 'SunMiCloudPrinter'
type Of<Args extends unknown[] = []> = (...args: [...Args, kind: PluginKind]) => void

/**
 * The shell's plug-in for built-in, USB and network printers. A job begins with `PrinterInit`. `StartPrint` prints what
 * was added since then, or since the previous `StartPrint`.
 */
export interface PosPrinterModule {
  PrinterInit: Of
  StartConnect: Of
  StartConnectWifi: Of<[ip: string]>
  StartConnect_LabelIP: Of<[ip: string]>
  IsConnect: Of<[answer: ReadyAnswer]>
  IsConnect_Label: Of<[answer: ReadyAnswer]>
  CloseConnect: Of
  CloseConnect_Label: Of
  PrintInit: Of
  PrintText: Of<[text: string, bold: boolean, align: 0 | 1 | 2, size: number, spacing: number, lineSpacing: number]>
  PrintPicture: Of<[base64: string, align: 1, width: number, height: number]>
  PrintDividingLine: Of<[style: number, width: number]>
  AddFeedLine: Of<[amount: number]>
  AddCutterPaperFeeding: Of<[mode: 1, feed: 10]>
  StartPrint: Of
  LabelInit: Of<[width: number, height: number, gap: 1]>
  PrintText_Label: Of<[x: number, y: number, text: string, size: number]>
  StartPrint_Label: Of
  /** A label is drawn part by part, and `printLabel` prints it. */
  initLabelStyle: Of<[80, 30, 3, 1, 1, 0]>
  renderText: Of<
    [
      text: string,
      x: number,
      y: number,
      font: 'GBK_24x24' | 'ASCII_8x16',
      rotation: 'ROTATION_0',
      wide: number,
      high: number,
      align: 'AlignStyle.LEFT',
      flag: 0 | 1,
    ]
  >
  renderBarCode: Of<
    [
      code: string,
      x: number,
      y: number,
      type: 'BarcodeType.CODE128',
      height: 40,
      width: 1,
      text: 'MID',
      rotation: 'ROTATION_0',
    ]
  >
  printLabel: Of<[copies: number, flag: 0]>
  OpenDrawer: Of
}

/** A text on a handheld's paper. */
export interface Text {
  /** 1 left, 2 in the middle, 3 right. */
  offset: 1 | 2 | 3
  fontSize: 2 | 3 | 4 | 6
  isBold: boolean
  isUnderLine: boolean
  content: string
}

/** The shell's plug-in for the printer in a handheld. `start` prints what was added since `initPrinter`. */
export interface LcPrinter {
  initPrinter(settings: object): void
  printText2(text: Text): void
  printBitmap(picture: { offset: 2; base64: string }): void
  printLine(space: { line_length: number }): void
  start(): void
}

/** The six settings for a text on the all-in-one till's printer. */
export type Look = [number, number, number, number, number, number]
/** The shell's plug-in for the printer of the all-in-one till. */
export interface CSNPrinterModule {
  Connect(settings: object, connected: ReadyAnswer): void
  POS_Reset(): void
  POS_SetBasic(...settings: [0, 0, 0, 1, 1]): void
  /** 0 left, 1 in the middle, 2 right. */
  POS_S_Align(side: 0 | 1 | 2): void
  POS_TextOut(text: string, ...look: Look): void
  POS_FeedLine(): void
  POS_PrintPicture(base64: string, width: 384, x: 0, y: 0): void
}

/** The shell's plug-in for a printer on the till's USB socket. */
export interface PadPrinterModule {
  IsConnect(answer: ReadyAnswer): void
  PadPrinterDestroy(): void
  StartConnect(): void
  PrintInit(): void
  PrintTextLeft(text: string): void
  PrintTextCenter(text: string): void
  PrintTextRight(text: string): void
  PrintPicture(base64: string, width: 200, align: 2, flag: 0 | 1): void
  CutPaper(): void
  StartPrint(): void
}
