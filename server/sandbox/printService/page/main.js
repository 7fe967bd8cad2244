import { draw } from './paper.js'

const task = new URLSearchParams(location.search).get('tid')
const [jobs, about, paper] = ['jobs', 'about', 'paper'].map((id) => document.getElementById(id))
document.querySelector('header').hidden = !!task
let sheets = []
let shown

/** Within the app's preview the whole width of the paper is seen; on its own page it has its true size. */
function fit() {
  const scale = task ? Math.min(1, innerWidth / (paper.scrollWidth + 20)) : 1
  paper.style.transform = scale < 1 ? `scale(${scale})` : ''
  paper.style.marginBottom = `${(scale - 1) * paper.offsetHeight}px`
}

function show(sheet) {
  shown = sheet.task
  paper.style.transform = ''
  const pages = draw(sheet, paper)
  about.textContent = `${sheet.paper.name}，共 ${pages} 页`
  fit()
}

async function look() {
  const found = await fetch(`/jobs${task ? `?tid=${encodeURIComponent(task)}` : ''}`).then(
    (reply) => reply.json(),
    () => sheets,
  )
  if (found[0]?.task === sheets[0]?.task) return
  sheets = found
  jobs.replaceChildren(...sheets.map((sheet, at) => new Option(`${sheets.length - at}. ${sheet.title}`, sheet.task)))
  show(sheets[0])
}

jobs.addEventListener('change', () => show(sheets.find((sheet) => sheet.task === jobs.value)))
addEventListener('resize', () => shown && show(sheets.find((sheet) => sheet.task === shown)))
void look()
setInterval(look, 1500)
