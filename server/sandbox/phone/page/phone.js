const ask = async (path, options) => (await fetch(path, options)).json()
const states = { SUCCESS: '已付款', WAIT_BUYER_PAY: '等待付款', TRADE_FAIL: '已取消' }
const wallets = { ALIPAY: '支付宝', WECHAT: '微信' }
const money = (cents) => `￥${(cents / 100).toFixed(2)}`

/** Texts only: nothing that a till sends is taken for markup. */
function element(tag, text, ...children) {
  const made = document.createElement(tag)
  made.textContent = text
  made.append(...children)
  return made
}

function button(text, action) {
  const made = element('button', text)
  made.onclick = () => action().then(show)
  return made
}

const decide = (number, answer) => () => ask(`trades/${number}/${answer}`, { method: 'POST' })

async function show() {
  const trades = await ask('trades')
  const rows = trades.map(({ number, wallet, amount, state, refunded }) => {
    const note = element(
      'small',
      `${states[state]}${refunded ? `，已退款 ${money(refunded)}` : ''} · 商户订单号 ${number}`,
    )
    const buttons =
      state === 'WAIT_BUYER_PAY'
        ? [button('付款', decide(number, 'pay')), button('取消', decide(number, 'cancel'))]
        : []
    return element('li', `${wallets[wallet]} ${money(amount)}`, note, ...buttons)
  })
  document.querySelector('#trades').replaceChildren(...(rows.length ? rows : [element('li', '还没有付款')]))
}

const chosen = document.querySelector('#talk')

async function showTalks() {
  const talks = await ask('talks')
  const known = [...chosen.options].map(({ value }) => value)
  for (const { openId, name, guide } of talks) {
    if (!known.includes(openId))
      chosen.append(Object.assign(element('option', `${name}（导购 ${guide}）`), { value: openId }))
  }
  const messages = talks.find(({ openId }) => openId === chosen.value)?.messages ?? []
  document
    .querySelector('#messages')
    .replaceChildren(
      ...messages.map(({ type, text }) => Object.assign(element('li', text), { className: type === 2 ? 'own' : '' })),
    )
}
chosen.onchange = showTalks
document.querySelector('#answer').onsubmit = async (event) => {
  event.preventDefault()
  const { text } = event.target.elements
  await ask(`talks/${chosen.value}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ text: text.value }),
  })
  text.value = ''
  await showTalks()
}

async function showCodes() {
  const codes = await ask('codes')
  document
    .querySelector('#codes')
    .replaceChildren(...codes.map(({ name, code }) => element('li', name, element('small', code))))
}
const showAll = () => Promise.all([show(), showTalks()])
void showCodes()
void showAll()
setInterval(showAll, 1500)
