import type { Translate } from '@/api'
import type { PaymentMethod } from '../sale/payment'

/** How the ways to take a wallet's payment are called. */
export const walletTexts = ({ payTypeid, paymentName }: PaymentMethod, t: Translate) => ({
  1:
    payTypeid === 2 ? t('AlipayPayment', '支付宝支付') : payTypeid === 3 ? t('WechatPayment', '微信支付') : paymentName,
  2: t('SupplementaryPayment', '补录支付'),
  3: t('CodeRuleList04', '手工录入'),
})
