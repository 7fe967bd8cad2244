import { writeLines, type Asked } from './stockLines'

addEventListener('message', async ({ data }: MessageEvent<Asked>) => postMessage(await writeLines(data)))
