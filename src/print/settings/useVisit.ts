import { usePage } from '@/platform'

/**
 * Opens pages on which something is chosen. Other pages open them too, so an answer only counts during this page's own
 * visit.
 */
export function useVisit() {
  const { stack, onShow } = usePage()
  let visiting = false
  onShow(() => (visiting = false))
  return {
    visit(address: string) {
      visiting = true
      void stack.open(address)
    },
    ofVisit:
      <Choice>(take: (choice: Choice) => void) =>
      (choice: Choice) =>
        void (visiting && take(choice)),
  }
}

export const bluetoothPage = '/pages/Buyer/blueTooth/blueTooth?printerType=pos'
