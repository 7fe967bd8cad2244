import { expect, test } from 'vitest'
import { parseScript, runProgram } from './interpreter'

/** The form after a script has run on it. */
async function run(content: string, more: object = {}) {
  const that = {
    form: { a: '是', b: '' } as Record<string, unknown>,
    param: [{ payload: { widgetName: 'b', invisible: false, list: [{ label: '7 天', value: '7' }] } }],
    ...more,
  }
  const readOnly = Object.freeze({ shopId: 11 })
  runProgram(await parseScript(content), { that, name: 'a', shop: readOnly }, new Set([readOnly]))
  return that.form
}

test.each([
  ["that.form.b = that.form.a === '是' ? '7 天' : ''", { b: '7 天' }],
  ["if (name == 'a' && that.form[name]) { that.form.b = `${that.form.a}!` } else that.form.b = 'x'", { b: '是!' }],
  [
    "const found = that.param.find((one) => one.payload.widgetName === 'b'); that.form.b = found.payload.list[0].label",
    { b: '7 天' },
  ],
  ['let sum = 0; for (let i = 1; i <= 4; i++) { if (i === 3) continue; sum += i } that.form.b = sum', { b: 7 }],
  ['for (const one of that.param) { if (!one.payload.none?.deep) that.form.b = one.payload.widgetName }', { b: 'b' }],
  [
    'function twice(n) { return n * 2 } var c = twice(shop.shopId); that.form.b = c; return; that.form.b = 0',
    { b: 22 },
  ],
  ["that.form.b = ['x', ...'a,b'.split(',')].filter(function (v) { return v !== 'a' }).join('+')", { b: 'x+b' }],
])('a script changes the form as written: %s', async (content, expected) =>
  expect(await run(content)).toMatchObject(expected),
)

test.each([
  ['window.alert(1)'],
  ["''.constructor.constructor('return 1')()"],
  ['that.form.__proto__.hacked = 1'],
  ["that['const' + 'ructor']"],
  ["const k = 'constructor'; [].find[k]"],
  ['({}).toString()'],
  ['new Date()'],
  ['fetch("/x")'],
  ['this.x = 1'],
  ['that.form.b = /(a+)+$/.test("aaaa")'],
  ['shop.shopId = 12'],
  ['that.param.push.call(1)'],
  ["import('x')"],
  ['eval("1")'],
  ['name = 2'],
  ['while (true) {}'],
  ['for (;;) that.form.b = 1'],
  ['const f = () => f(); f()'],
  ["let s = 'aaaa'; while (1) s += s"],
  ['const l = [1]; while (1) l.push(...l)'],
  ['that.form.b = '],
  ['class A {}'],
  ...[
    "that.form.b = l + ''",
    'that.form.b = `${l}`',
    "that.form.b = l.join('')",
    'that.form.b = l',
    "'a'.includes(l)",
    '+l',
    'that.form.b = [l]; that.form.b++',
  ].map((use) => [`let l = ['x']; for (let i = 0; i < 60; i++) l = [l, l]; ${use}`]),
])('the script "%s" is stopped without any effect on the app', async (content) => {
  await expect(run(content)).rejects.toThrow()
  expect(({} as { hacked?: number }).hacked).toBeUndefined()
})

test.each([
  ['a long list with a text', "while (true) l == 'x'"],
  ['two long texts', "const half = t.slice(5000); while (true) t.includes(half + 'b' + half)"],
])('a script that compares %s is stopped before it blocks the screen', async (_what, loop) => {
  const started = performance.now()
  const long =
    "let t = 'aaaaaaaaa'; for (let i = 0; i < 10; i++) t += t; const l = []; while (l.length < 900) l.push(t + 1); "
  await expect(run(long + loop)).rejects.toThrow('it takes too long')
  expect(performance.now() - started).toBeLessThan(5000)
})
