import { wording } from '@/platform'
import { packText } from './packText'

/** The texts that dialogs and masks use everywhere, with their keys. */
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
    ['dataNotSaved', '数据未保存,是否退出'],
    ['leaveUnsaved', '不保存退出'],
    ['keepEditing', '继续编辑'],
    ['operationFailed', '操作失败'],
    ['uploadFailed', '上传失败，请重试'],
    ['unreadablePicture', '无法读取这张图片，请换一张'],
    ['PleaseShop', '请选择店铺'],
    ['noExrate', '所选货币未设置汇率，必须设置汇率才能保存单据'],
  ].map(([key, text]) => [text, key]),
)

/** Translates what messages say, from whichever pack has it. A whole sentence is its own key. */
export function translateUsualWords() {
  wording.value = (said) => {
    if (!said) return ''
    const [key, text, ...values] = typeof said === 'string' ? [words.get(said) ?? said, said] : said
    // Already translated: the English text may be the key of another one, such as "Withdrawn".
    if (!/\p{Script=Han}/u.test(text)) return text
    return packText('HomePageAPP', key, '', ...values) || packText('ShopTools', key, text, ...values)
  }
}
