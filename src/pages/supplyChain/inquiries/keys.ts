import type { Payable } from './reconciliation/reconciliation'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** Bills whose debts are looked at together, and whom they are owed to. */
    transferData: { selectData: Payable[]; supllierId: number }
  }
}
