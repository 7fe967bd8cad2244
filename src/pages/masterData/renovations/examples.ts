import { shallowRef } from 'vue'
import { call } from '@/api'
import { chainPictureUrl } from '@/chain'

/** Pictures of good photos, by the titles of their cards. A page goes on without them. */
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
