/** Texts only: nothing that the app sends is taken for markup. */
function element(tag, text, ...children) {
  const made = document.createElement(tag)
  made.textContent = text
  made.append(...children)
  return made
}
function button(text, body) {
  const made = element('button', text)
  made.onclick = async () => {
    // A second tap would buy once more. `show` makes the buttons anew.
    made.disabled = true
    const reply = await fetch('actions', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    })
    document.querySelector('#refused').textContent = (await reply.json()).refused ?? ''
    await show()
  }
  return made
}
const marked = (made, isBad) => Object.assign(made, { className: isBad ? 'bad' : '' })

function machineOf({ id, vendorCode, mapName, connStatus, slots }) {
  const isBroken = connStatus !== 1
  const goods = slots.map(({ id: slotId, locationCode, productName, stock, maxStock }) =>
    element(
      'li',
      `${locationCode} ${productName} ${stock}/${maxStock}`,
      button('买 1 件', { action: 'buy', id, slotId }),
      button('买空', { action: 'buy', id, slotId, qty: stock }),
      button('送到 301 房', { action: 'buy', id, slotId, room: '301 房' }),
    ),
  )
  return element(
    'section',
    '',
    marked(element('b', `${vendorCode} ${mapName}${isBroken ? '（故障）' : ''}`), isBroken),
    button(isBroken ? '修好' : '弄坏', { action: 'break', id }),
    element('ul', '', ...goods),
  )
}

async function show() {
  const fields = await (await fetch('state')).json()
  document
    .querySelector('#fields')
    .replaceChildren(
      ...fields.map(({ ouName, machines, robots, orders }) =>
        element(
          'div',
          '',
          element('h2', ouName),
          element(
            'ul',
            '',
            ...robots.map(({ id, name, isBlocked }) =>
              element(
                'li',
                '',
                marked(element('span', `${name}${isBlocked ? '（卡住了）' : ''}`), isBlocked),
                button(isBlocked ? '放行' : '卡住', { action: 'block', id }),
              ),
            ),
          ),
          element(
            'ul',
            '',
            ...orders.map(({ orderNo, productName, destinationCoordinateAlias, orderStatusName }) =>
              element('li', `${orderNo} ${productName} → ${destinationCoordinateAlias}：${orderStatusName}`),
            ),
          ),
          ...machines.map(machineOf),
        ),
      ),
    )
}
void show()
setInterval(show, 2000)
