import { reactive, shallowRef } from 'vue'
import { call, isUnanswered, showError } from '@/api'
import { guide } from '@/guide'
import { hasArrived, newId, outgoing, readContent, shownMessage, writtenItem, type ChatItem, type ChatMessage, type KeptMessage, type Sides } from './messages'

const pageSize = 10

/** What a guide and a customer write to each other. */
export function useConversation(sides: Sides) {
  const { groupId, ouId } = guide.record
  /** The oldest first. */
  const msgList = reactive<ChatMessage[]>([])
  const failed = shallowRef(false)
  const hasOlder = shallowRef(false)
  /** As the service writes them, the latest first: those that are known to be there. */
  let known: string[] = []
  let pages = 0

  const ask = async (page: number) => {
    const query = { groupId, ouId, user1: sides.from, user2: sides.to, beginTime: '', endTime: '', sorting: '', skipCount: pageSize * page, maxResultCount: pageSize }
    return (await call.get<{ items: KeptMessage[] | null }>('wx', 'MessageManagement/Get', query)).items ?? []
  }

  async function load() {
    failed.value = false
    try {
      const latest = await ask(0)
      known = latest.map(({ content }) => content)
      pages = 1
      hasOlder.value = latest.length === pageSize
      // What isn't there yet stays below.
      const own = msgList.filter(({ state }) => state)
      msgList.splice(0, msgList.length, ...latest.map(shownMessage).reverse(), ...own)
    } catch (error) {
      failed.value = true
      showError(error)
    }
  }

  async function loadOlder() {
    const older = await ask(pages)
    pages++
    hasOlder.value = older.length === pageSize
    msgList.unshift(...older.map(shownMessage).reverse())
  }

  async function post(message: ChatMessage) {
    message.state = 'sending'
    try {
      await call.post('wx', 'NoValidationApplicationServiceManagement/ChatMessagesSyncNewBack', outgoing(message.item!, sides, guide.record))
      message.state = undefined
      known = [writtenItem(message.item!).content, ...known]
    } catch (error) {
      message.state = isUnanswered(error) ? 'unknown' : 'refused'
      showError(error)
    }
  }

  function sendMsg(item: ChatItem) {
    const { content } = writtenItem(item)
    msgList.push({ id: newId(), side: 'guide', time: new Date().toISOString(), item, ...readContent(content) })
    return post(msgList[msgList.length - 1])
  }

  /** One without an answer may have arrived: it is looked for before it goes out again. */
  async function sendAgain(message: ChatMessage) {
    if (message.state === 'unknown') {
      message.state = 'sending'
      try {
        const { content } = writtenItem(message.item!)
        if (hasArrived(await ask(0), known, content)) {
          known = [content, ...known]
          return void (message.state = undefined)
        }
      } catch (error) {
        message.state = 'unknown'
        return showError(error)
      }
    }
    await post(message)
  }

  return { msgList, failed, hasOlder, load, loadOlder, sendMsg, sendAgain }
}
