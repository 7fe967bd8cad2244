import { stored } from '@/platform'
import type { Payable } from './reconciliation/reconciliation'

/** The bills whose debts are shown together, and their supplier. */
export const transferData = stored<{ selectData: Payable[]; supllierId: number }>('transferData', {
  in: 'session',
  until: 'signOut',
})
