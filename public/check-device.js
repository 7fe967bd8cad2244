/* Runs before the app, on any web view: names what is missing on a page that can be read. */
;(function () {
  var missing = []
  if (!('noModule' in document.createElement('script'))) missing.push('现代脚本 (JavaScript modules)')
  if (!window.Proxy || !window.Promise || !window.fetch) missing.push('Chrome 87 或更新的浏览器内核')
  if (!window.CSS || !CSS.supports('display', 'grid')) missing.push('网格布局 (CSS grid)')
  try {
    localStorage.setItem('check', '1')
    localStorage.removeItem('check')
  } catch (e) {
    missing.push('本地存储（请关闭无痕模式，或清理设备空间）')
  }
  if (!missing.length) return
  document.getElementById('app').innerHTML =
    '<div style="padding:32px;font:16px/1.7 sans-serif"><h2>此设备暂时无法运行门店助手</h2><p>缺少：</p><ul><li>' +
    missing.join('</li><li>') +
    '</li></ul><p>请更新系统浏览器或 WebView，或联系管理员更换设备。</p></div>'
})()
