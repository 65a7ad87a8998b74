/** Whether this document brings a lesson along: then nothing else may open by itself. */
export const carriesLesson = () => !!document.getElementById('tolvaneDeck')
