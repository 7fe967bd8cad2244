import { expect, test } from 'vitest'
import { nameInAddress } from './saveFile'

test.each([
  ['https://files.test/a/100%棉.jpg?size=2', '100%棉.jpg'],
  ['https://files.test/%E6%96%B0%E5%93%81.jpg', '新品.jpg'],
  ['https://files.test/50%.jpg', '50%.jpg'],
])('%s is saved as %s', (address, name) => expect(nameInAddress(address)).toBe(name))
