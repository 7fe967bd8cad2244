const place = document.getElementById('printers')
const conditions = { on: '正常', off: '关机', noPaper: '缺纸', silent: '无响应' }
const rolls = { 58: '58 mm', 80: '80 mm', 110: '110 mm' }

const change = (id, settings) => fetch(`/printers/${id}`, { method: 'POST', body: JSON.stringify(settings) }).then(look)

function choice(name, choices, chosen, choose) {
  const list = document.createElement('select')
  list.setAttribute('aria-label', name)
  list.append(
    ...Object.entries(choices).map(([value, text]) => new Option(text, value, false, value === String(chosen))),
  )
  list.addEventListener('change', () => choose(list.value))
  return list
}

function column({ id, name, condition, paper, label, sheets }) {
  const section = document.createElement('section')
  section.id = id
  section.innerHTML = '<h2></h2><p></p>'
  section.querySelector('h2').textContent = name
  const about = section.querySelector('p')
  about.append(
    choice(`${name}状态`, conditions, condition, (value) => change(id, { condition: value })),
    label
      ? `${paper} × ${label} mm`
      : choice(`${name}纸宽`, rolls, paper, (value) => change(id, { paper: Number(value) })),
  )
  if (/^\d/.test(id)) about.append(` IP ${id}`)
  for (const sheet of sheets) {
    const figure = section.appendChild(document.createElement('figure'))
    figure.innerHTML = sheet.svg
    figure.title = new Date(sheet.at).toLocaleTimeString()
  }
  return section
}

let shown = ''
async function look() {
  const text = await fetch('/printers').then(
    (reply) => reply.text(),
    () => shown,
  )
  if (text === shown) return
  shown = text
  place.replaceChildren(...JSON.parse(text).map(column))
}
void look()
setInterval(look, 1000)
