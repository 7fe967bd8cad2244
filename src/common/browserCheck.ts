export const isWechatBrowser = (agent = navigator.userAgent) => agent.includes('MicroMessenger')
export const isAliPayBrowser = (agent = navigator.userAgent) => agent.includes('AlipayClient')

export const getCookie = (name: string, cookies = document.cookie) =>
  cookies
    .split('; ')
    .find((cookie) => cookie.startsWith(`${name}=`))
    ?.slice(name.length + 1)
