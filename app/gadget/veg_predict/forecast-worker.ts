/*
 * Runs the forecast off the main thread, one answer per message.
 */
import { forecast } from './forecast'

addEventListener('message', ({ data }: MessageEvent<(string | null)[]>) => postMessage(forecast(data)))
