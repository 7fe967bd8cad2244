import { reactive, shallowRef } from 'vue'
import { call, showError } from '@/api'
import { mayBeDone, mayStillArrive } from '@/changes'
import { patch, serverTime } from '@/common'
import { tellFailure } from '@/components'
import { guide } from '@/guider/guide'
import { toast } from '@/platform'
import {
  hasArrived,
  checkSendable,
  newId,
  outgoing,
  guideTexts,
  readContent,
  shownMessage,
  writtenItem,
  type ChatItem,
  type ChatMessage,
  type KeptMessage,
  type Sides,
} from './messages'

const pageSize = 10

interface Held {
  messages: ChatMessage[]
  known?: string[]
}

/** The conversation of a guide and a customer. */
export function useConversation(sides: Sides) {
  const { groupId, ouId } = guide.record
  /** Oldest first. */
  const msgList = reactive<ChatMessage[]>([])
  const failed = shallowRef<unknown>()
  const hasOlder = shallowRef(false)
  /** The guide's messages that have arrived, latest first. Undefined until they are loaded. */
  let knownTexts: string[] | undefined
  /** How many of the service's latest messages are loaded. The next page begins after them. */
  let loadedCount = 0
  /**
   * Loading and sending wait for each other, because messages that are requested while one is being sent wouldn't show
   * whether it has arrived.
   */
  let loading: Promise<void> | undefined
  let sending: Promise<unknown> = Promise.resolve()
  /**
   * The request for earlier messages. A second tap waits for the same one, and so does a refresh, which starts again
   * after it.
   */
  const loadingOlder = shallowRef<Promise<void>>()

  const askPage = async (page: number) => {
    const query = {
      groupId,
      ouId,
      user1: sides.from,
      user2: sides.to,
      beginTime: '',
      endTime: '',
      sorting: '',
      skipCount: pageSize * page,
      maxResultCount: pageSize,
    }
    return (await call.get<{ items: KeptMessage[] | null }>('wx', 'MessageManagement/Get', query)).items ?? []
  }

  function isThere({ state, item }: ChatMessage, words: string[]) {
    if (state !== 'unknown') return false
    const { content } = writtenItem(item!)
    if (!hasArrived(words, knownTexts!, content)) return false
    knownTexts = [content, ...knownTexts!]
    return true
  }

  async function readLatest() {
    await Promise.allSettled([sending, loadingOlder.value])
    failed.value = undefined
    try {
      const latestMessages = await askPage(0)
      const words = guideTexts(latestMessages)
      // Messages that haven't arrived stay at the end.
      const undeliveredMessages = msgList.filter((message) => message.state && !isThere(message, words))
      knownTexts = words
      loadedCount = latestMessages.length
      hasOlder.value = latestMessages.length === pageSize
      msgList.splice(0, msgList.length, ...latestMessages.map(shownMessage).reverse(), ...undeliveredMessages)
    } catch (error) {
      failed.value = error
      if (msgList.length) showError(error)
      else tellFailure(error)
    }
  }
  const load = () => (loading ??= readLatest().finally(() => (loading = undefined)))

  /**
   * Loads earlier messages. If the customer has written meanwhile, the page begins with newer messages and repeats some
   * that are already loaded.
   */
  async function readOlder(): Promise<void> {
    const [oldestMessage] = msgList
    const isOlder = ({ side, content, time }: ChatMessage) =>
      !time ||
      !oldestMessage?.time ||
      time < oldestMessage.time ||
      (time === oldestMessage.time &&
        !msgList.some((one) => one.time === time && one.side === side && one.content === content))
    // Messages that are sent meanwhile aren't counted, since the service may have read this page before they arrived.
    // At worst the next page repeats some, which `isOlder` leaves out.
    const countBefore = loadedCount
    const page = await askPage(Math.floor(countBefore / pageSize))
    const restOfPage = page.slice(countBefore % pageSize)
    loadedCount = countBefore + restOfPage.length
    hasOlder.value = page.length === pageSize
    const older = restOfPage.map(shownMessage).filter(isOlder)
    msgList.unshift(...older.reverse())
    if (!older.length && hasOlder.value) return readOlder()
  }
  const loadOlder = () =>
    (loadingOlder.value ??= Promise.resolve(loading)
      .then(readOlder)
      .finally(() => (loadingOlder.value = undefined)))

  async function deliver(message: ChatMessage) {
    try {
      knownTexts ??= guideTexts(await askPage(0))
      message.sentAt = serverTime().getTime()
      await call.post(
        'wx',
        'NoValidationApplicationServiceManagement/ChatMessagesSyncNewBack',
        outgoing(message.item!, sides, guide.record),
      )
      message.state = undefined
      loadedCount++
      knownTexts = [writtenItem(message.item!).content, ...knownTexts]
    } catch (error) {
      message.state = message.sentAt && mayBeDone(error) ? 'unknown' : 'refused'
      showError(error)
    }
  }
  async function post(message: ChatMessage) {
    patch(message, { state: 'sending', sentAt: undefined })
    await loading
    const delivery = deliver(message)
    sending = Promise.all([sending, delivery])
    await delivery
  }

  async function sendMsg(item: ChatItem) {
    if (!checkSendable(item)) return
    const { content } = writtenItem(item)
    msgList.push({ id: newId(), side: 'guide', time: serverTime().toISOString(), item, ...readContent(content) })
    return post(msgList[msgList.length - 1])
  }

  /** Sends a message again. If it had no answer, the messages are loaded first, because it may have arrived. */
  async function sendAgain(message: ChatMessage) {
    if (message.state === 'unknown') {
      await load()
      if (failed.value || message.state !== 'unknown' || !msgList.includes(message)) return
      // The message may still arrive.
      if (mayStillArrive(message.sentAt!)) return toast('消息可能还在发送，请两分钟后再试')
    }
    await post(message)
  }

  return {
    msgList,
    failed,
    hasOlder,
    load,
    loadingOlder,
    loadOlder,
    sendMsg,
    sendAgain,

    /**
     * The messages that haven't arrived, to be stored for a reload, with the texts that are needed to look for them.
     */
    held(): Held | undefined {
      const messages = msgList.filter(({ state }) => state)
      return messages.length ? { messages: [...messages], known: knownTexts } : undefined
    },
    takeUp(held: Held) {
      knownTexts = held.known
      for (const message of held.messages) {
        const state = message.state === 'sending' ? (message.sentAt ? 'unknown' : 'refused') : message.state
        msgList.push({ ...message, id: newId(), state })
      }
    },
  }
}
