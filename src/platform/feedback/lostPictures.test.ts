import { expect, test } from 'vitest'
import { replaceBrokenPictures } from './lostPictures'

replaceBrokenPictures()

test('a picture that can’t be loaded is replaced once', () => {
  const picture = document.createElement('img')
  document.body.append(picture)
  picture.src = 'https://pictures.example/gone.jpeg'
  picture.dispatchEvent(new Event('error'))
  const instead = picture.src
  expect(instead).toMatch(/^data:image/)
  picture.dispatchEvent(new Event('error'))
  expect(picture.src).toBe(instead)
  picture.remove()
})
