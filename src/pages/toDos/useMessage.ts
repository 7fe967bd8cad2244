import { showError, useTexts } from '@/api'
import { billNamed, jumpToPage, useLoaded } from '@/components'
import type { Message } from '@/messages'
import { usePage, withLoading } from '@/platform'
import { askMessage } from './assumed'

/** Messages name their kind of bill in Chinese; its name in other languages is among the texts of store affairs. */
export function useBillNames() {
  const t = useTexts('ShopTools')
  return (name: string) => {
    const bill = billNamed(name)
    return bill ? t(bill.name[0], name) : name
  }
}

/** Opens the bill of a to-do, at once where the list knows its number. Requesting the message marks it as read. */
export async function openBill(toDo: Message) {
  const request = askMessage(toDo.id, { quiet: !!toDo.billNo })
  if (toDo.billNo) {
    request.catch(console.error)
    return jumpToPage(toDo.billName, { item: toDo })
  }
  const found = await withLoading('', () => request).catch(showError)
  if (found) jumpToPage(toDo.billName, { item: found })
}

/** The message that the page was opened for, and the way to its bill. */
export function useMessage() {
  const { query } = usePage()
  const id = query.text('id')
  /** The message; null when it is gone. */
  const { result: message, failure, load } = useLoaded(async () => (id ? askMessage(id) : null))

  return {
    message,
    failure,
    load,
    open: (billType = '') => message.value && jumpToPage(billType, { item: message.value }),
  }
}
