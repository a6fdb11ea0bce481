rovan : r ow1 v ax0 n
marrek : m eh1 r ih0 k
marrek's : m eh1 r ih0 k s
dakko : d ae1 k ow0
oskid : aa1 s k ih0 d
zumbi : z uw1 m b iy0
grumbalo : g r ah0 m b aa1 l ow0
caralho : k aa0 r aa1 l y uw0
eh : ey1
