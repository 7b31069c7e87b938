import { toast } from '@/core/utils/feedback'
import { compileInWorker } from '@/widgets/homepage/source'

const REFUSED = /@(import|plugin)/i

/**
 * A style sheet as it is stored: LESS compiled to CSS. One that doesn't compile stays as it was written, and the user
 * is told if `showError` is set.
 */
export async function storedStyles(source: string, showError = false): Promise<string> {
  const refused = REFUSED.exec(source)?.[1]?.toLowerCase()
  if (refused) throw new Error(`不支持@${refused}语法`)
  try {
    return await compileInWorker({ source, isSheet: true })
  } catch (error) {
    console.warn('the styles do not compile', error)
    const { message, line } = error as Error & { line?: number }
    if (showError && message) toast(`CSS error at line: ${line ?? '-'}. ${message}`)
    return source
  }
}
