import { ref, shallowRef } from 'vue'
import type { Translate } from '@/api'
import { useTyped } from '@/changes'
import { mailboxes, type MessageItem } from '@/guider/messages'
import { chosenAudience, massTry, type SendState } from '@/massMessages'
import { toast, type Stored } from '@/platform'

/** The mailbox of each kind of content, until it has been sent. */
const boxes = {
  text: 'textMsg',
  Pic: 'picObj',
  Goods: 'dataQYgoods',
  Voucher: 'dataQYcard',
  Special: 'dataQYAct',
  net: 'dataQYnet',
} as const
type Kind = MessageItem['kind']

/** A new phrase is appended to the text, once. */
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
const keyOf = (item: MessageItem) => JSON.stringify(item)

/** The content of all mailboxes, stored for the next window. */
type Held = Record<string, unknown>
const allBoxes = Object.entries(mailboxes) as [string, Stored<unknown>][]
const readBoxes = (): Held => Object.fromEntries(allBoxes.map(([name, box]) => [name, box.get()]))
/** Restores a stored message. If customers were already chosen for a new message, only the content is restored. */
function fillBoxes(valuesByName: Held) {
  const contentNames: string[] = [...Object.values(boxes), 'wordsBook']
  const isChosen = !!chosenAudience()
  for (const [name, box] of allBoxes) if (!isChosen || contentNames.includes(name)) box.set(valuesByName[name])
}

/** The message that is being written. It is stored in the mailboxes, into which other pages put the chosen content. */
export function useDraft(t: Translate) {
  function stateOf(item: MessageItem): SendState | undefined {
    if (massTry(item, t).open.value) return 'unknown'
    return mailboxes.refused.get()?.includes(keyOf(item)) ? 'refused' : undefined
  }
  function read() {
    const items = readItems()
    return {
      text: mailboxes.textMsg.get() ?? '',
      items,
      audience: chosenAudience(),
      states: new Map(items.map((item) => [item.kind, stateOf(item)])),
    }
  }
  const draft = shallowRef(read())
  const refresh = () => void (draft.value = read())
  /**
   * Whether the user has typed since the last sending. If so, the text stays editable, even if an older text without an
   * answer begins with the same words.
   */
  const isBeingWritten = ref(false)

  const typed = useTyped({
    about: 'address',
    // Another message may have been started above this one.
    held: () => (draft.value.items.length && readItems().length ? readBoxes() : undefined),
    question: false,
    t,
  })
  void typed.resume().then((entries) => {
    // After a reload the mailboxes still have the content, possibly newer.
    if (!entries || readItems().length) return
    fillBoxes(entries)
    refresh()
  })

  /**
   * Adds what other pages have returned. A text that may have been sent isn't changed, because with a new phrase it
   * would be sent again.
   */
  function update() {
    refresh()
    if (draft.value.states.get('text') !== 'unknown') takePhrase()
    else if (mailboxes.dataQYWord.get()) toast(t('phraseWaits', '文字可能已经发出，请先确认，再加上话术'))
    refresh()
  }
  function remove(kind: Kind) {
    mailboxes[boxes[kind]].remove()
    if (kind === 'text') mailboxes.wordsBook.remove()
    update()
  }
  return {
    draft,
    isBeingWritten,
    remove,
    stateOf: ({ kind }: MessageItem) => draft.value.states.get(kind),
    update,
    note(item: MessageItem, state: SendState) {
      isBeingWritten.value = false
      if (state === 'refused') mailboxes.refused.set([...(mailboxes.refused.get() ?? []), keyOf(item)])
      // Sent parts are removed, so that they can't be sent again. The mailbox may contain another item by now, which
      // stays.
      const isStillThere = readItems().some((one) => keyOf(one) === keyOf(item))
      if (state === 'sent' && isStillThere) remove(item.kind)
      else refresh()
    },
    /** Called when the guide has checked whether a part has arrived. */
    settle(item: MessageItem, state: 'sent' | 'refused') {
      massTry(item, t).forget()
      if (state === 'sent') remove(item.kind)
      else update()
    },
    write(text: string) {
      isBeingWritten.value = true
      mailboxes.textMsg.set(text)
      refresh()
    },
    /** A picture replaces the other items; the text stays. */
    showPicture(picurl: string) {
      const { dataQYgoods, dataQYcard, dataQYAct, dataQYnet, wordsBook, picObj } = mailboxes
      for (const box of [dataQYgoods, dataQYcard, dataQYAct, dataQYnet, wordsBook]) box.remove()
      picObj.set({ picurl })
      refresh()
    },
  }
}
