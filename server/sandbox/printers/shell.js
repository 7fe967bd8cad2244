// What a native shell would bring to the app: the plug-ins of its printers. Each call goes on to the simulated ones,
// and what they answer comes back. Calls of one moment travel together.
;(() => {
  if (window.nativeShell) return
  const address = `ws://${location.hostname}:PRINT_PORT/devices`
  const calls = new Map()
  let lastId = 0
  let outbox = []
  let socket

  const settle = ({ id, error, values = [], event, detail }) => {
    if (event) return window.dispatchEvent(new CustomEvent(event, { detail }))
    const call = calls.get(id)
    if (!call) return
    if (call.callback) return call.callback(...values)
    calls.delete(id)
    if (error) call.reject(error)
    else call.resolve(values[0])
  }
  const closed = () => {
    socket = undefined
    for (const [id, call] of calls)
      settle(call.callback ? { id, values: [{ code: 0 }] } : { id, error: { errCode: 10000 } })
    calls.clear()
  }
  const flush = () => {
    if (socket?.readyState === 1 && outbox.length) socket.send(JSON.stringify(outbox.splice(0)))
    else if (!socket && outbox.length) {
      socket = new WebSocket(address)
      socket.onopen = flush
      socket.onmessage = ({ data }) => settle(JSON.parse(data))
      socket.onclose = () => {
        outbox.splice(0)
        closed()
      }
    }
  }
  const expect = (call) => {
    calls.set(++lastId, call)
    return lastId
  }
  const send = (plugin, method, args, id) => {
    const sent = args.map((value) =>
      typeof value === 'function'
        ? { callback: expect({ callback: value }) }
        : value instanceof Uint8Array
          ? { bytes: [...value] }
          : value,
    )
    if (outbox.push({ id, plugin, method, args: sent }) === 1) setTimeout(flush)
  }

  /** Any method by its name; `asks` gives a promise for each. A plug-in itself is none. */
  const plugin = (name, asks) => {
    const call =
      (method) =>
      (...args) =>
        asks
          ? new Promise((resolve, reject) => send(name, method, args, expect({ resolve, reject })))
          : send(name, method, args)
    return new Proxy({}, { get: (_target, method) => (method === 'then' ? undefined : call(method)) })
  }
  /** The browser tells only of its own memory. */
  const getMemoryInfo = (answer) => {
    const megabytes = (bytes = 0) => Math.round(bytes / 2 ** 20)
    const { totalJSHeapSize, usedJSHeapSize } = performance.memory ?? {}
    const [totalMemory, totalPss, dalvikPss] = [
      (navigator.deviceMemory ?? 4) * 1024,
      megabytes(totalJSHeapSize),
      megabytes(usedJSHeapSize),
    ]
    answer({
      success: true,
      deviceMemory: { totalMemory, availMemory: totalMemory - totalPss, lowMemory: false },
      appMemory: { totalPss, dalvikPss, nativePss: 0, otherPss: totalPss - dalvikPss },
    })
  }
  window.nativeShell = {
    platform: 'android',
    brand: 'SUNMI',
    plugins: {
      ...Object.fromEntries(
        ['PosPrinterModule', 'LcPrinter', 'CSNPrinterModule', 'PadPrinterModule'].map((name) => [name, plugin(name)]),
      ),
      Bluetooth: plugin('Bluetooth', true),
      DeviceInfoModule: { getMemoryInfo },
    },
  }
})()
