import { wording } from '@/platform'
import { packText } from './packText'

/** What dialogs and masks say everywhere, so that nobody has to translate it at each place. */
const words = new Map(
  [
    ['ConfirmButton', '确定'],
    ['Cancel', '取消'],
    ['Tips', '提示'],
    ['Reminder', '温馨提示'],
    ['IKnow', '我知道了'],
    ['loading', '加载中'],
    ['LoadingText', '加载数据中...'],
    ['executing', '处理中，请稍候'],
    ['pageBroken', '页面出错了'],
    ['reload', '重新加载'],
    ['goBack', '返回'],
    ['stopWaiting', '不再等待'],
    ['pasteCut', '粘贴的内容太长，多出的部分没有放进来'],
  ].map(([key, text]) => [text, key]),
)

/** Lets them follow the user's language, from whichever pack has them. */
export function translateUsualWords() {
  wording.value = (text) => {
    const key = words.get(text)
    return key ? packText('HomePageAPP', key, '') || packText('ShopTools', key, text) : text
  }
}
