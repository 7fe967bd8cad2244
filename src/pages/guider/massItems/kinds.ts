import type { Text } from '@/api'
import { guide, mall } from '@/guider/guide'
import { mailboxes, type MessageItem } from '@/guider/messages'
import { guideActivities, type MallGoods } from '@/guider/requests'

interface Kind {
  title: Text
  empty: Text
  /** The message when nothing is chosen. */
  nothing: Text
  ask: (text: string, yun_shop_id: string, page: number) => Promise<{ items: MessageItem[]; hasMore: boolean }>
  /** Passes the chosen item to the page that opened this one. */
  choose: (item: MessageItem) => void
}
interface Counted {
  count_info?: { hasmore: number | boolean }
}
export const keyOf = (item?: MessageItem) =>
  item?.kind === 'Goods' ? item.goods.goods_commonid : item?.kind === 'Special' ? item.activity.special_id : undefined
const hasMore = ({ count_info }: Counted) => !!Number(count_info?.hasmore ?? 0)

/** The parts of the online mall that can be sent in a message. */
export const kinds: Record<'goods' | 'activities', Kind> = {
  goods: {
    title: ['DistributeGoods1', '分销商品'],
    empty: ['noMallGoods', '没有可以分销的商品'],
    nothing: ['CheckProductsSentGroups', '请勾选群发的商品'],
    async ask(goods_name, yun_shop_id, page) {
      const reply = await mall<Counted & { goods_list: MallGoods[] | null }>(
        'getGoodsList',
        { store_id: guide.record.storeCode, goods_name, yun_shop_id },
        { page: String(page), openly: true },
      )
      return { items: (reply.goods_list ?? []).map((goods) => ({ kind: 'Goods', goods })), hasMore: hasMore(reply) }
    },
    choose: (item) => item.kind === 'Goods' && mailboxes.dataQYgoods.set(item.goods),
  },
  activities: {
    title: ['myevents', '我的活动'],
    empty: ['noActivities', '暂时没有活动'],
    nothing: ['chooseActivity', '请选择活动'],
    async ask(special_title, yun_shop_id, page) {
      const reply = await guideActivities({ store_id: guide.record.storeCode, special_title, yun_shop_id }, page)
      return {
        items: (reply.special_list ?? []).map((activity) => ({ kind: 'Special', activity })),
        hasMore: hasMore(reply),
      }
    },
    choose: (item) => item.kind === 'Special' && mailboxes.dataQYAct.set(item.activity),
  },
}
