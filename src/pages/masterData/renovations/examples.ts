import { shallowRef } from 'vue'
import { call } from '@/api'
import { chainPictureUrl } from '@/chain'

/** Example pictures, by the titles of their cards. If they can't be loaded, the page works without them. */
export function useExamples() {
  const examples = shallowRef(new Map<string, string>())
  call
    .get<{ items?: { pictureName: string; pictureUrl: string }[] | null }>(
      'basicPort',
      'PictureSpace/GetFilesOfPictureSpace',
      { SpaceId: 17, SortBy: 0, SkipCount: 0, MaxResultCount: 100 },
      { quiet: true },
    )
    .then(
      (answer) =>
        (examples.value = new Map(
          (answer?.items ?? []).map(({ pictureName, pictureUrl }) => [pictureName, chainPictureUrl(pictureUrl)]),
        )),
    )
    .catch(console.error)
  return examples
}
