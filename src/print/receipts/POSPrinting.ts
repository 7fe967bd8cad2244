import { wording, type Said } from '@/platform'
import { addressFault, serviceAddress } from '../address'
import { wsHostURI } from '../kept'
import type { Driver } from '../queue/task'
import { PrintClient } from '../service/PrintClient'
import { wire } from '../service/wire'
import { TEAMPLATE_BUILD } from '../template/build'
import type { PrintRecord } from '../template/columns'
import { readTemplate } from '../template/statements'
import { layOut, type ReceiptKind } from './layOut'

/** Sends receipts one by one. What goes wrong belongs to the receipt: at a till no dialog may stand in the next customer's way. */
class ReceiptClient extends PrintClient {
  private readonly pending = new Set<(reason: Error) => void>()

  print() {
    return new Promise<void>((resolve, reject) => {
      const end = (settle: () => void) => {
        this.pending.delete(reject)
        settle()
      }
      this.pending.add(reject)
      this.post(wire.acts.print, {
        answered: (_task, value) =>
          end(() =>
            value === false || value === '0' ? reject(new Error('打印服务没有打印小票，请检查打印机')) : resolve(),
          ),
      })
    })
  }

  protected override tell(content: Said) {
    for (const fail of this.pending) fail(new Error(wording.value(content)))
    this.pending.clear()
  }
}
const client = new ReceiptClient()

/** Receipts on a PC in the shop, by the design for its print service. */
export const printOnPc: Driver = async ({ paper, copies, ip }) => {
  if (paper.kind !== 'page') return
  await Promise.all(Array.from({ length: copies }, () => POSPrinting(paper.template, paper.values, ip, paper.receipt)))
}

/** A bill leaves a 0 out; a receipt says that there was no change. */
const withZeros = (record: PrintRecord): PrintRecord =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, value === 0 ? '0' : value]))

/** Prints one receipt on the PC at that address, and settles when the service has said whether it did. */
async function POSPrinting(template: string, record: PrintRecord, pcAddress: string, kind?: ReceiptKind) {
  const fault = addressFault(pcAddress)
  if (fault) throw new Error(fault)
  wsHostURI.set(serviceAddress(pcAddress))
  const statements = readTemplate(template).statements.filter(
    ({ name }) => !/^(PRINT_INITA|SET_PRINT_PAGESIZE)$/.test(name),
  )
  client.PRINT_INITA(0, 0, 1891, 1200, '')
  TEAMPLATE_BUILD(client, withZeros(record), 0, layOut(statements, record, kind))
  await client.print()
}
