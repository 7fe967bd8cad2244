import { plain, type Replies, type Sent } from './backEnd'

/** A member with a gold card, and the back end's answers about them. */
export const gold = {
  id: 7,
  cardCode: 'VIP7',
  memberName: '王芳',
  mobile: '13900000001',
  gradeId: 2,
  gradeCode: 'GOLD',
  gradeName: '金卡',
  discount: 0.8,
  integral: 3000,
  coupons: [],
  integralExchtacticCash: [],
  expendLasttime: '3000-12-31',
}

/** A response in the form that the member system uses. */
export const answers = (resultInfo: unknown, more: object = {}) => plain({ code: 0, msg: '', resultInfo, ...more })

/** Replies to add to `shop`: members pay four fifths. */
export const memberShop: Replies = {
  'BasParaConfig/GetParasByCodes': [
    { paraCode: 'SD0175', paraValue: '3' },
    { paraCode: 'SD0012', paraValue: '0' },
    { paraCode: 'SD0041', paraValue: '1' },
  ],
  'SdPosConfig/GetMemberServerConfig': { reuestUrl: 'https://erp.test/pos' },
  'CrmBillSyncLog/Create': null,
  'SdBackorderIntentionRegistration/GetBackorderIntention': [],
  'pos/searchMember': ({ fields }: Sent) =>
    fields.memberCardCodeOrMobile === gold.mobile ? answers(gold) : plain({ code: 1, msg: '没有找到该会员' }),
  'AreaVipPriceProject/RedisAreaVipPrice': ({ fields }: Sent) =>
    (fields.productInfoDtos as { skuId: number; retailPrice: number }[]).map(({ skuId, retailPrice }) => ({
      skuId,
      areaVipPrice: retailPrice * 0.8,
      isVipProjectPrice: false,
    })),
}
