import { call, reasonOf, type Translate } from '@/api'
import { mayBeDone } from '@/changes'
import { allFansQuery } from '@/guider/customers'
import type { MessageItem } from '@/guider/messages'
import { dialogs, events, pages, toast, withLoading } from '@/platform'
import { conditionInstead, readAudience, type Audience } from './audience'
import { itemName, massLogPage, massTry, msgInfoOf, type SendState } from './items'

interface Mass {
  audience?: Audience
  /** The items, each of which is a message of its own. */
  items: MessageItem[]
  t: Translate
  /** Called with the outcome of each item, even after the guide has stopped waiting. */
  report: (item: MessageItem, state: SendState) => unknown
}

const allMembers = {
  gradeList: [],
  tagList: [],
  quickName: '',
  birthStartTime: '',
  birthEndTime: '',
  expendAmount: null,
  billCount: null,
  expendTime: null,
  memberIntergral: null,
  unExpendTime: null,
  joinMemberTime: null,
  sorting: '',
}
const unread = { skipCount: 1, maxResultCount: 10 }

/**
 * The only function that sends something to many customers: it finds the recipients, shows their number, asks, sends, and reports the
 * outcome. A sent message can't be taken back, so nothing is ever sent again automatically. Returns whether everything was
 * sent.
 */
export async function sendToMany({ audience, items, t, report }: Mass): Promise<boolean> {
  if (!audience?.total) return toast(t('CheckCustomersSend', '勾选要群发的客户')) ?? false
  if (!items.length) return toast(t('addContentFirst', '请先添加要发送的内容')) ?? false
  const users = await withLoading(t('readingAudience', '正在读取名单...'), () => readAudience(audience)).catch(
    (error: unknown) => void console.warn(error),
  )
  if (!users) return toast(t('audienceBroken', '名单没有读完整，什么都没有发出，请再试一次')) ?? false
  if (!users.length) return toast(t('nobodyLeft', '名单里现在没有客户了，什么都没有发出')) ?? false

  const nameOf = (item: MessageItem) => t(...itemName(item))
  const namesOf = (some: MessageItem[]) => some.map(nameOf).join('、')
  const doubtful = items.filter((item) => massTry(item, t).open.value)
  const isWanted = await dialogs.confirm({
    title: t('sendToSoMany', '发给 {0} 位客户？', users.length),
    content: [
      t('massCantBeUndone', '内容：{0}。发出后不能撤回。', namesOf(items)),
      ...(doubtful.length
        ? [t('massMayComeTwice', '{0}可能已经发出过，再发送客户会收到两次。', namesOf(doubtful))]
        : []),
    ].join('\n'),
    confirmText: t('Send1', '发送'),
  })
  if (!isWanted) return false

  const condition = conditionInstead(audience, users)
  const refusals: string[] = []
  async function post(item: MessageItem): Promise<SendState> {
    try {
      await call.post(
        'wx',
        'GuiderV2BatchSend/BatchSendCommon',
        {
          isMember: audience!.isMember === true,
          isAll: !!condition,
          memberCondition: { ...allMembers, ...unread },
          fanCondition: { ...allFansQuery(), ...condition, ...unread },
          msgInfo: msgInfoOf(item),
          users: condition ? [] : users,
        },
        { quiet: true },
      )
      return 'sent'
    } catch (error) {
      if (mayBeDone(error)) throw error
      refusals.push(`${nameOf(item)}：${reasonOf(error)}`)
      return 'refused'
    }
  }
  const tellRefusals = (words: string[]) =>
    dialogs.alert({ title: t('notAllSent', '有内容没有发出'), content: words.join('\n') })
  /** The guide has stopped waiting, and may be on another page by now. */
  function hear(item: MessageItem, state: SendState) {
    report(item, state)
    if (state === 'refused') return tellRefusals(refusals.slice(-1))
    toast(t('sentAfterAll', '{0}已发给 {1} 位客户', nameOf(item), users!.length), { icon: 'success' })
  }
  const send = async (item: MessageItem) =>
    (
      await massTry(item, t).send(
        () => true,
        () => post(item),
        (state) => hear(item, state),
      )
    )?.result ?? 'unknown'
  const states = await withLoading(t('sendingMass', '正在发送...'), async () => {
    const states: SendState[] = []
    for (const item of items) {
      const state = await send(item)
      report(item, state)
      states.push(state)
      // When a service doesn't answer one request, it wouldn't answer the next.
      if (state === 'unknown') break
    }
    return states
  })

  if (states.some((state) => state !== 'refused')) events.emit('sentToMany')
  if (refusals.length) await tellRefusals(refusals)
  if (states.includes('unknown')) {
    await dialogs.alert({
      title: t('sendUnknown', '没有收到结果'),
      content: t('lookIntoLog', '这条消息可能已经发出。请先在群发记录里确认，再决定是否重发。'),
      confirmText: t('toMassLog', '查看群发记录'),
    })
    await pages.root.open(massLogPage)
  }
  const isDone = states.every((state) => state === 'sent')
  if (isDone) toast(t('sentToSoMany', '已发给 {0} 位客户', users.length), { icon: 'success' })
  return isDone
}
