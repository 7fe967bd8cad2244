/** Thrown when the printer doesn't respond. Other papers that wait for this printer needn't be tried. */
export class NoPrinter extends Error {
  constructor(message = '打印机连接失败') {
    super(message)
  }
}
