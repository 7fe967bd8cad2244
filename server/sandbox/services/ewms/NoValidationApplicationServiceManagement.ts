import { talkAsked } from '../../guider/talks'
import { refuse, service } from '../../service'

export default service(['guider'], {
  FromToSended(request) {
    for (const message of talkAsked(request, request.input.to)?.messages ?? []) message.isRead = true
    return true
  },
  ChatMessagesSyncNewBack(request) {
    const [{ content, openId }] = request.input.chatMessagesInfos
    const talk = talkAsked(request, openId) ?? refuse('对方不是您的好友')
    if (!content) refuse('消息内容不能为空')
    talk.messages.push({ type: 1, content, time: new Date().toISOString(), isRead: true })
    return true
  },
})
