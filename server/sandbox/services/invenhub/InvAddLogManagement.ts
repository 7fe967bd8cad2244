import { refuse, service, type Fields } from '../../service'

/** The inventory log: reports of devices about failed work. */
export default service('everybody', {
  AddInvLogList({ body, world }) {
    if (!Array.isArray(body)) refuse('日志格式错误')
    const log = world.keep('invLog', () => [] as Fields[])
    log.push(...body)
    for (const { apiKey1, apiKey2, content, remark } of body)
      console.log(`sandbox: 日志 ${apiKey1} ${apiKey2} ${content} ${remark}`)
  },
})
