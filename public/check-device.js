/* Runs before the app, on any web view: names what is missing, or that the app can't start, on a page that can be read. */
;(function () {
  function tell(html) {
    document.getElementById('app').innerHTML = '<div style="padding:32px;font:16px/1.7 sans-serif">' + html + '</div>'
  }
  var missing = []
  if (!('noModule' in document.createElement('script'))) missing.push('现代脚本 (JavaScript modules)')
  // `Promise.any` is as old as the newest syntax of the app.
  if (!window.Proxy || !window.Promise || !window.fetch || !Promise.any) missing.push('Chrome 87 或更新的浏览器内核')
  if (!window.CSS || !CSS.supports('display', 'grid')) missing.push('网格布局 (CSS grid)')
  try {
    // A full one will do: the app says so itself.
    localStorage.getItem('token')
  } catch (e) {
    missing.push('本地存储（请允许浏览器保存数据）')
  }
  if (missing.length) {
    return tell(
      '<h2>此设备暂时无法运行门店助手</h2><p>缺少：</p><ul><li>' +
        missing.join('</li><li>') +
        '</li></ul><p>请更新系统浏览器或 WebView，或联系管理员更换设备。</p>'
    )
  }

  function cannotStart() {
    if (document.getElementById('app').firstChild) return
    tell(
      '<h2>门店助手没有启动</h2><p>请检查网络后重新加载。仍无法启动时，请清除登录信息后重新登录；已保存的盘点数据会保留。</p>' +
        '<button style="padding:12px 20px;margin:16px 12px 0 0">重新加载</button><button style="padding:12px 20px">清除登录信息</button>'
    )
    var buttons = document.querySelectorAll('#app button')
    buttons[0].onclick = function () {
      location.reload()
    }
    buttons[1].onclick = function () {
      // Values of the sign-in begin with a blank. The others stay: a count is known by the device's id.
      Object.keys(localStorage).forEach(function (name) {
        if (localStorage.getItem(name).charAt(0) === ' ') localStorage.removeItem(name)
      })
      sessionStorage.clear()
      location.reload()
    }
  }
  // Also hears of a script that didn't load.
  window.addEventListener('error', cannotStart, true)
  window.addEventListener('unhandledrejection', cannotStart)
})()
