const token = new URLSearchParams(location.search).get('token')
const tell = (type) => parent.postMessage([{ type }], '*')

async function watch() {
  const { until } = await (await fetch(`until?token=${encodeURIComponent(token)}`)).json()
  let hasTold = false
  function show() {
    const left = Math.round((until - Date.now()) / 1000)
    document.querySelector('#state').textContent = left > 0 ? `凭证 ${token}，还有 ${left} 秒` : '凭证已过期'
    if (left <= 0 && !hasTold) tell('tokenExpired')
    hasTold = left <= 0
  }
  show()
  setInterval(show, 1000)
}
void watch()
document.querySelector('#expired').addEventListener('click', () => tell('tokenExpired'))
document.querySelector('#close').addEventListener('click', () => tell('closePage'))
