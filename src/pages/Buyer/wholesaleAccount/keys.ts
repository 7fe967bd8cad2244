import type { Account } from './accounts'

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The account that was tapped. `index` is the code of the user's first one, which stays his default. */
    wholesaleAccountData: { contactCodeOrName: string; contactCode: string; id: number; index: string }
    customerDetailData: Account
  }
}
