import { wording, type Said } from '@/platform'
import { addressFault, serviceAddress } from '../address'
import { wsHostURI } from '../kept'
import { CopiesLeft } from '../queue/copiesLeft'
import type { Driver } from '../queue/task'
import { PrintClient } from '../service/PrintClient'
import { wire } from '../service/wire'
import { TEAMPLATE_BUILD } from '../template/build'
import type { PrintRecord } from '../template/columns'
import { readTemplate } from '../template/statements'
import { stretched, type ReceiptKind } from './stretch'

/**
 * Sends receipts one by one. An error is reported for its receipt and not in a dialog, which would hold up the next
 * customer at a till.
 */
class ReceiptClient extends PrintClient {
  /** The receipts without an answer, and the addresses to which they went. */
  private readonly pending = new Map<(reason: Error) => void, string | undefined>()

  print() {
    return new Promise<void>((resolve, reject) => {
      const end = (settle: () => void) => {
        this.pending.delete(reject)
        settle()
      }
      this.pending.set(reject, wsHostURI.get())
      this.post(wire.acts.print, {
        answered: (_task, value) =>
          end(() =>
            value === false || value === '0' ? reject(new Error('打印服务没有打印小票，请检查打印机')) : resolve(),
          ),
      })
    })
  }

  protected override tellFault(content: Said, address: string) {
    for (const [fail, sentTo] of [...this.pending]) if (sentTo === address) fail(new Error(wording.value(content)))
  }
}
const client = new ReceiptClient()

/** Receipts on a PC in the shop, by the design for its print service. */
export const printOnPc: Driver = async ({ paper, copies, ip }) => {
  if (paper.kind !== 'page') return
  const sent = Array.from({ length: copies }, () => POSPrinting(paper.template, paper.values, ip, paper.receipt))
  const failed = (await Promise.allSettled(sent)).filter((copy) => copy.status === 'rejected')
  if (failed.length) throw new CopiesLeft((failed[0].reason as Error).message, failed.length)
}

/** Turns each 0 into a text. Bills leave out a 0, but a receipt has to show that no change was given. */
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
  TEAMPLATE_BUILD(client, withZeros(record), 0, stretched(statements, record, kind))
  await client.print()
}
