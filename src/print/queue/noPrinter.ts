/** The printer gave no sign of life: what else waits for it needs not try. */
export class NoPrinter extends Error {
  constructor(message = '打印机连接失败') {
    super(message)
  }
}
