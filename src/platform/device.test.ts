import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['a PC whose browser shows its bookmarks', 1280, 545, 'mini'],
  ['the same PC without them', 1280, 610, 'mini'],
  ['a tablet', 1280, 800, 'small'],
  ['a phone that lies', 932, 430, ''],
  ['a tablet of 8 inches that lies', 962, 520, ''],
])('%s (%i×%i px) has the layout "%s"', async (_case, innerWidth, innerHeight, padType) => {
  vi.resetModules()
  vi.stubGlobal('innerWidth', innerWidth)
  vi.stubGlobal('innerHeight', innerHeight)
  const { device } = await import('./device')
  expect([device.isPad, device.padType]).toEqual([!!padType, padType])
})
