import { shallowRef } from 'vue'
import { mailboxes, type MessageItem } from '@/guide'
import { chosenAudience, type SendState } from '@/massMessages'

/** Where each kind of content stands until it has gone out. */
const boxes = {
  text: 'textMsg',
  Pic: 'picObj',
  Goods: 'dataQYgoods',
  Voucher: 'dataQYcard',
  Special: 'dataQYAct',
  net: 'dataQYnet',
} as const
type Kind = MessageItem['kind']

/** A phrase on its way is written behind the text, once. */
function takePhrase() {
  mailboxes.dataQYWord.take((phrase) => {
    mailboxes.textMsg.set([mailboxes.textMsg.get(), phrase.text].filter(Boolean).join(''))
    mailboxes.wordsBook.set(phrase)
  })
}

function readItems(): MessageItem[] {
  const [text, phrase, picture] = [mailboxes.textMsg.get()?.trim(), mailboxes.wordsBook.get(), mailboxes.picObj.get()]
  const [goods, coupon, activity, page] = [
    mailboxes.dataQYgoods.get(),
    mailboxes.dataQYcard.get(),
    mailboxes.dataQYAct.get(),
    mailboxes.dataQYnet.get(),
  ]
  return [
    ...(text
      ? [{ kind: 'text', text, ...(phrase && text.includes(phrase.text) && { wordId: phrase.id }) } as const]
      : []),
    ...(picture ? [{ kind: 'Pic', url: picture.picurl } as const] : []),
    ...(goods ? [{ kind: 'Goods', goods } as const] : []),
    ...(coupon ? [{ kind: 'Voucher', coupon } as const] : []),
    ...(activity ? [{ kind: 'Special', activity } as const] : []),
    ...(page ? [{ kind: 'net', page } as const] : []),
  ]
}
/** What goes out is known by its content: once that has changed, it is another message. */
const nameOf = (item: MessageItem) => JSON.stringify(item)

/** The message that is being written. It stands in the mailboxes, where the pickers put what they have found. */
export function useDraft() {
  const read = () => ({
    text: mailboxes.textMsg.get() ?? '',
    items: readItems(),
    audience: chosenAudience(),
    states: mailboxes.sendStates.get() ?? {},
  })
  const draft = shallowRef(read())
  const refresh = () => void (draft.value = read())

  function remove(kind: Kind) {
    mailboxes[boxes[kind]].remove()
    if (kind === 'text') mailboxes.wordsBook.remove()
    refresh()
  }
  function note(item: MessageItem, state?: SendState) {
    const states = { ...mailboxes.sendStates.get() }
    delete states[nameOf(item)]
    mailboxes.sendStates.set(state && state !== 'sent' ? { ...states, [nameOf(item)]: state } : states)
    // What has gone out is no part of the message any longer, and can't go out again.
    if (state === 'sent') remove(item.kind)
    else refresh()
  }
  return {
    draft,
    remove,
    note,
    stateOf: (item: MessageItem) => draft.value.states[nameOf(item)],
    /** Takes in what another page has brought. */
    update() {
      takePhrase()
      refresh()
    },
    write(text: string) {
      mailboxes.textMsg.set(text)
      refresh()
    },
    showPicture(picurl: string) {
      mailboxes.picObj.set({ picurl })
      refresh()
    },
  }
}
