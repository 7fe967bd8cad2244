import { stored } from '@/platform'
import type { Payable } from './reconciliation/reconciliation'

/** Bills whose debts are looked at together, and whom they are owed to. */
export const transferData = stored<{ selectData: Payable[]; supllierId: number }>('transferData', {
  in: 'session',
  until: 'signOut',
})
