import { settings, type Text } from '@/api'
import { weCom } from '@/guider/guide'
import type { GuideCoupon } from '@/guider/requests'

interface Way {
  text: Text
  share: (coupon: GuideCoupon, words: string) => Promise<unknown>
}

/** A card that opens the coupon in the mall's mini program. */
const cardOf = ({ id, couponName: title }: GuideCoupon, appid: string) => ({
  msgtype: 'miniprogram',
  text: { content: '你好' },
  image: { mediaid: '' },
  video: { mediaid: '' },
  file: { mediaid: '' },
  news: { link: '', title: '', desc: '', imgUrl: '' },
  miniprogram: {
    appid,
    title,
    imgUrl: `${settings.CdnUrl}other/get_vouhcer.png`,
    page: `/cloudShop/pages/couponDetails/couponDetails?coupon_id=${id}`,
  },
})

/** The ways in which this device can share a coupon. */
export function sharingWays(): Way[] {
  const bridge = weCom()
  return [
    ...('share' in navigator
      ? [
          {
            text: ['weChatFriend', '微信好友'] as Text,
            share: ({ couponName }: GuideCoupon, words: string) => navigator.share({ title: couponName, text: words }),
          },
        ]
      : []),
    ...(bridge
      ? [
          {
            text: ['currentFriend', '当前好友'] as Text,
            share: (coupon: GuideCoupon) => bridge.sendCard(cardOf(coupon, bridge.appId())),
          },
        ]
      : []),
  ]
}
