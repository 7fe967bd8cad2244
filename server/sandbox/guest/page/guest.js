const ask = async (path, options) => (await fetch(path, options)).json()
const money = (amount) => `￥${Number(amount).toFixed(2)}`
const at = (selector) => document.querySelector(selector)
const form = at('#order')
const field = (name) => form.elements[name]

/** Texts only: nothing that a till sends is taken for markup. */
function element(tag, text, ...children) {
  const made = document.createElement(tag)
  made.textContent = text
  made.append(...children)
  return made
}

let foods = []
function foodRow({ skuId, productName, specName, retailPrice, left }) {
  const qty = Object.assign(document.createElement('input'), {
    type: 'number',
    min: 0,
    max: left ?? 99,
    value: 0,
    disabled: left === 0,
  })
  qty.setAttribute('aria-label', `${productName} ${specName}`)
  qty.oninput = sum
  foods.push({ skuId, retailPrice, qty })
  const row = element(
    'div',
    '',
    element('span', `${productName} ${specName}`, element('small', left === 0 ? '已售罄' : money(retailPrice))),
    qty,
  )
  row.className = 'food'
  return row
}

const sum = () =>
  (at('#sum').textContent = money(foods.reduce((total, { retailPrice, qty }) => total + retailPrice * qty.value, 0)))

async function showMenu() {
  const { counters, classes } = await ask('menu')
  if (!field('counter').length) field('counter').append(...counters.map(({ id, name }) => new Option(name, id)))
  foods = []
  at('#menu').replaceChildren(
    ...classes.flatMap(({ className, goods }) => [element('h2', className), ...goods.map(foodRow)]),
  )
  sum()
}

const words = { taken: '商家已接单，正在制作', ready: '餐品已备好，请凭取餐码取餐' }
async function showNews() {
  const { orders, messages } = await ask(`orders/${encodeURIComponent(field('mobile').value || '-')}`)
  const rows = messages.map(({ templateId, data }) =>
    element(
      'li',
      words[templateId] ?? templateId,
      element('small', `取餐码 ${data.ticket} · ${data.productName} · ${data.shopName} · ${data.billTime}`),
    ),
  )
  at('#messages').replaceChildren(...(rows.length ? rows : [element('li', '还没有消息')]))
  at('#orders').replaceChildren(
    ...orders.map(({ billCode, ticketNo, payamount }) =>
      element('li', `取餐码 ${ticketNo} ${money(payamount)}`, element('small', billCode)),
    ),
  )
}

form.onsubmit = async (event) => {
  event.preventDefault()
  // A second tap would order and pay once more.
  event.submitter.disabled = true
  const order = {
    counterId: Number(field('counter').value),
    tableName: field('table').value,
    mobile: field('mobile').value,
    remark: field('remark').value,
    lines: foods.map(({ skuId, qty }) => ({ skuId, qty: Number(qty.value) })),
  }
  const { refused, ticketNo } = await ask('orders', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(order),
  }).finally(() => (event.submitter.disabled = false))
  at('#answer').textContent = refused ?? `已下单，取餐码 ${ticketNo}`
  await showMenu()
  await showNews()
}

void showMenu()
void showNews()
setInterval(showNews, 1500)
