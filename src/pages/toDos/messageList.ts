import { ref } from 'vue'
import type { ListKind } from '@/lists'
import { askMessages, messageKinds, type Message } from '@/messages'

/** The user's messages of one kind: what waits, and what is done or read. */
export function messageList(
  kind: keyof typeof messageKinds,
): ListKind<{ billTypeId: number; keyWord: string; status: number }, Message> {
  const unread = ref<number>()
  return {
    texts: 'HomePageAPP',
    pageFields: ['skipCount', 'maxResultCount'],
    query: () => ({ billTypeId: messageKinds[kind].billTypeId, keyWord: '', status: 1 }),
    async ask(query, { signal }) {
      const found = await askMessages({ IsTotal: false, ...query }, { signal })
      unread.value = found[messageKinds[kind].count]
      return found
    },
    tabs: [
      { text: ['unread', '未读'], fields: { status: 1 }, count: () => unread.value },
      { text: ['alreadyRead', '已读'], fields: { status: 2 } },
    ],
    search: [{ field: 'keyWord', text: ['search2', '搜索'] }],
    empty: ['notData', '暂无数据'],
    detail: (id) => `${messageKinds[kind].detail}?id=${id}`,
    // Opening a message marks it as read.
    opensFirst: false,
    // Users without a shop get messages, too.
    beginsItself: false,
  }
}
